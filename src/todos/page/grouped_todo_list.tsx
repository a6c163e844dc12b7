import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import { memo, useContext, useMemo, useRef, useState } from 'react';
import { searchPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { moveTodoToGroup, takesTodos } from '../by_hand/move_to_group.ts';
import { orderWith, placeTodo } from '../by_hand/place_todo.ts';
import { dropBetweenRows, mark, usePickUpTodos } from '../by_hand/rows_by_hand.tsx';
import { todoDrag } from '../by_hand/todo_drag.ts';
import { useDroppedTodo } from '../by_hand/use_dropped_todo.tsx';
import { TodoWidget } from '../row/todo_widget.tsx';
import type { TodoGroup } from '../store/group_todos.ts';
import { createTodoFor } from './create_todo.ts';
import styles from './grouped_todo_list.module.css';
import { shownGroups } from './todo_groups.ts';
import type { TodoViewProps } from './todo_view.tsx';

/** Number of rows that fill a screen. */
const firstRows = 16;

/** The todos in cards, one for each group that holds some. */
export const GroupedTodoList = memo(function GroupedTodoList(props: TodoViewProps) {
  const { view, todos, arrangement, ...list } = props;
  const services = useContext(ServicesContext);
  // The state starts from the arrangement, and fold writes to both: the state makes React draw
  // again, and the arrangement holds the choice outside this component.
  const [folded, setFolded] = useState(arrangement.foldedGroups);
  const groups = useMemo(() => shownGroups(services, view, todos), [services, view, todos]);
  // This return must stay below the hooks above, because React needs the same hooks in the same
  // order on every render, also when the list becomes empty.
  if (todos.length === 0) {
    const { query } = list;
    const next = query
      ? { label: '搜索全部', run: () => services.get(pageOpenerKey).open(searchPageKey, query) }
      : { label: '新建待办', run: () => createTodoFor(services) };
    return <EmptyState icon={InboxOutlined} text="暂无任务" action={next} />;
  }
  // Makes a new set instead of changing the old one, as React skips an update when the state is
  // the same object.
  const fold = (key: string) => {
    arrangement.foldedGroups = folded.has(key)
      ? new Set([...folded].filter(other => other !== key))
      : new Set([...folded, key]);
    setFolded(arrangement.foldedGroups);
  };
  const hasNew = ({ key, todos }: TodoGroup) => folded.has(key) && todos.some(({ id }) => id === list.newId);
  const closed = groups.find(hasNew);
  if (closed) fold(closed.key);
  let rowsBefore = 0;
  return (
    <div className={styles.list}>
      {groups.map(group => {
        const isFolded = folded.has(group.key);
        const drawnAtOnce = firstRows - rowsBefore;
        if (!isFolded) rowsBefore += group.todos.length;
        return (
          <TodoGroupCard
            key={group.key}
            group={group}
            isFolded={isFolded}
            onFold={() => fold(group.key)}
            drawnAtOnce={drawnAtOnce}
            timeOnlyToday={view === 'date'}
            {...list}
          />
        );
      })}
    </div>
  );
});

interface TodoGroupCardProps extends Omit<TodoViewProps, 'view' | 'todos' | 'arrangement'> {
  readonly group: TodoGroup;
  readonly isFolded: boolean;
  readonly onFold: () => void;
  readonly drawnAtOnce: number;
  readonly timeOnlyToday: boolean;
}

function TodoGroupCard({ group, isFolded, onFold, drawnAtOnce, timeOnlyToday, ...list }: TodoGroupCardProps) {
  const { query, unfolded, selectedIds, onSelect } = list;
  const card = useRef<HTMLElement>(null);
  const { revealed, onDropped } = useDroppedTodo(list);
  // Called once per card, so every group is a drop target of its own, also while it is folded.
  useHands(card, group, { ...list, onDropped });
  const draw = (todo: TodoItem) => (
    <TodoWidget
      key={todo.id}
      todo={todo}
      query={query}
      unfolded={unfolded}
      timeOnlyToday={timeOnlyToday}
      hasHandle={!todo.isCompleted}
      selected={selectedIds?.has(todo.id)}
      onSelect={onSelect}
    />
  );
  return (
    <section ref={card} className={styles.card} aria-label={group.label}>
      <h2 className={styles.heading} data-row={group.key}>
        <button type="button" tabIndex={-1} data-main aria-expanded={!isFolded} onClick={onFold}>
          <ExpandMoreRounded />
          <span className={styles.label}>{group.label}</span>
          <span className={styles.count}>{group.todos.length}</span>
        </button>
      </h2>
      {!isFolded && (
        <LazyRows
          rows={group.todos}
          draw={draw}
          rowHeight={44}
          drawnAtOnce={drawnAtOnce}
          revealed={revealed}
          className={styles.rows}
        />
      )}
    </section>
  );
}

type CardRef = Parameters<typeof useDropTarget>[0];

interface Hands extends Omit<TodoViewProps, 'view' | 'todos' | 'arrangement'> {
  readonly onDropped: (id: string) => void;
}

/** Lets open todos be dragged to other groups and, where the user orders by hand, to another place among their own. */
function useHands(card: CardRef, group: TodoGroup, list: Hands) {
  const services = useContext(ServicesContext);
  const { isManualOrder, onDropped, unfolded, query, selectedIds, onSelect } = list;
  const { key: groupKey, label, tagId, todos } = group;
  // An empty set also counts as choosing; null alone means that no choice is going on.
  const isSelecting = selectedIds !== null;
  usePickUpTodos(card, {
    ...{ groupKey, tagId, todos, query, unfolded, isSelecting, isManualOrder },
    rest: 500,
    onHeld: onSelect,
  });
  useDropTarget(card, todoDrag, (dragged, point) => {
    const area = card.current;
    const { id } = dragged.todo;
    if (dragged.groupKey === groupKey) {
      const place = (beforeId: string | null) =>
        placeTodo(services, { id, order: orderWith(todos, id, beforeId) }).then(() => onDropped(id));
      return isManualOrder && area
        ? dropBetweenRows(services, dragged, { area, groupKey, point, place })
        : null;
    }
    if (!takesTodos(group)) return null;
    return {
      key: groupKey,
      label: `移到${label}`,
      show: () => mark(area, styles.taking),
      run: () => moveTodoToGroup(services, dragged, group).then(() => onDropped(id)),
    };
  });
}
