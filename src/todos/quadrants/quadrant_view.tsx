import { memo, useMemo, useState } from 'react';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { useBox } from '../../ui_common/split/use_box.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { groupTodosByPriority } from '../store/group_todos.ts';
import styles from './quadrant_view.module.css';
import { quadrants } from './quadrants.ts';
import { TodoQuadrantList } from './todo_quadrant_list.tsx';

/** The todos by what is important and what is urgent: all four quadrants, or one of them alone. */
export const QuadrantView = memo(function QuadrantView({ todos, ...list }: TodoViewProps) {
  const [expanded, setExpanded] = useState<number | null>(null);
  const [box, measure] = useBox();
  const hinge = useHingeSplit();
  const panes = hinge && aroundHinge(hinge, box);
  const groups = useMemo(() => groupTodosByPriority(todos), [todos]);
  const isSplit = panes?.isSideBySide === true;
  return (
    <div
      ref={measure}
      className={styles.view}
      style={
        isSplit
          ? { gridTemplateColumns: `${panes.firstSize - 12}px minmax(0, 1fr)`, columnGap: panes.gap }
          : undefined
      }
    >
      {quadrants.map((quadrant, place) => {
        const isExpanded = expanded === place;
        // Beside a hinge the other pane keeps what it shows.
        const isHidden = expanded !== null && !isExpanded && !(isSplit && (place - expanded) % 2 !== 0);
        const group = groups[place];
        if (isHidden || !group) return null;
        const columns = isExpanded && !isSplit ? '1 / -1' : `${(place % 2) + 1}`;
        const rows = isExpanded ? '1 / -1' : `${Math.floor(place / 2) + 1}`;
        return (
          <TodoQuadrantList
            key={`${quadrant.priority} ${isExpanded}`}
            quadrant={quadrant}
            group={group}
            isExpanded={isExpanded}
            onExpand={() => setExpanded(isExpanded ? null : place)}
            style={{ gridColumn: columns, gridRow: rows }}
            {...list}
          />
        );
      })}
    </div>
  );
});
