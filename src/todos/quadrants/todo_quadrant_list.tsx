import FullscreenExitRounded from '@mui/icons-material/FullscreenExitRounded';
import { type CSSProperties, useContext, useRef } from 'react';
import { syncTriggersKey } from '../../cloud/live/sync_triggers.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { PullToRefresh } from '../../ui_common/scroll/pull_to_refresh.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { dropBetweenRows, mark, usePickUpTodos } from '../by_hand/rows_by_hand.tsx';
import { todoDrag } from '../by_hand/todo_drag.ts';
import { useDroppedTodo } from '../by_hand/use_dropped_todo.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { DenseTodoRows } from '../row/dense_todo_rows.tsx';
import type { TodoGroup } from '../store/group_todos.ts';
import { moveTodoToQuadrant, type Quadrant } from './quadrants.ts';
import styles from './todo_quadrant_list.module.css';

interface TodoQuadrantListProps extends Omit<TodoViewProps, 'view' | 'todos' | 'arrangement'> {
  readonly quadrant: Quadrant;
  readonly group: TodoGroup;
  /** Whether the quadrant is shown alone. */
  readonly isExpanded: boolean;
  readonly onExpand: () => void;
  readonly style: CSSProperties;
}

/** The todos of one priority. Those of others get it when they are dropped here. */
export function TodoQuadrantList({
  quadrant: { title, priority },
  group: { key: groupKey, todos },
  isExpanded,
  onExpand,
  style,
  ...list
}: TodoQuadrantListProps) {
  const { query, unfolded, isManualOrder, selectedIds, onSelect } = list;
  const { revealed, onDropped } = useDroppedTodo(list);
  const isSelecting = selectedIds !== null;
  const services = useContext(ServicesContext);
  const sync = services.find(syncTriggersKey);
  const area = useRef<HTMLElement>(null);
  usePickUpTodos(area, {
    ...{ groupKey, todos, query, unfolded, isSelecting },
    rest: 500,
    movesCompleted: true,
  });
  useDropTarget(area, todoDrag, (dragged, point) => {
    const { current } = area;
    const canStay = isManualOrder && !dragged.todo.isCompleted;
    if (!current || (dragged.groupKey === groupKey && !canStay)) return null;
    const place = (beforeId: string | null) =>
      moveTodoToQuadrant(services, dragged.todo, { priority, todos, beforeId }).then(() =>
        onDropped(dragged.todo.id),
      );
    const showFrame = () => mark(current, styles.taking);
    if (!isManualOrder) {
      return { key: groupKey, label: `移到${title}`, show: showFrame, run: () => place(null) };
    }
    const drop = dropBetweenRows(services, dragged, { area: current, groupKey, point, place });
    return {
      ...drop,
      show() {
        const [hideFrame, hideLine] = [showFrame(), drop.show?.()];
        return () => {
          hideFrame();
          hideLine?.();
        };
      },
    };
  });

  const heading = (
    <>
      <span className={styles.title}>{title}</span>
      <span className={styles.count}>{todos.length}</span>
    </>
  );
  return (
    <section ref={area} className={`${styles.quadrant} ${styles[priority]}`} style={style} aria-label={title}>
      {isExpanded ? (
        <h2 className={styles.heading}>
          {heading}
          <Hint title="缩小并返回四象限">
            <button type="button" className={styles.restore} onClick={onExpand}>
              <FullscreenExitRounded fontSize="inherit" />
            </button>
          </Hint>
        </h2>
      ) : (
        <h2 className={styles.heading}>
          <button type="button" className={styles.expand} aria-label={`放大${title}象限`} onClick={onExpand}>
            {heading}
          </button>
        </h2>
      )}
      <PullToRefresh className={styles.list} onRefresh={sync ? () => sync.syncAll() : undefined}>
        {todos.length === 0 && <EmptyState look="section" text="暂无任务" />}
        <DenseTodoRows
          {...{ todos, query, unfolded, selectedIds, onSelect }}
          ahead={400}
          revealed={revealed}
          drawnAtOnce={isExpanded ? 24 : 12}
          className={styles.rows}
          movesCompleted
        />
      </PullToRefresh>
    </section>
  );
}
