import type { TodoItem } from '../../events/model/todo_item.ts';
import { LazyRows, type RevealedRow } from '../../ui_common/lists/lazy_rows.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { TodoWidget } from './todo_widget.tsx';

interface DenseTodoRowsProps extends Pick<TodoViewProps, 'query' | 'unfolded' | 'selectedIds' | 'onSelect'> {
  readonly todos: readonly TodoItem[];
  /** As for `LazyRows`. */
  readonly ahead: number;
  readonly drawnAtOnce: number;
  readonly revealed: RevealedRow<TodoItem> | null;
  readonly className: string | undefined;
  /** Completed ones can be picked up, too. */
  readonly movesCompleted?: boolean;
}

/** The todos of a narrow column. */
export function DenseTodoRows({
  todos,
  query,
  unfolded,
  selectedIds,
  onSelect,
  movesCompleted = false,
  ...rows
}: DenseTodoRowsProps) {
  return (
    <LazyRows
      {...rows}
      rows={todos}
      draw={todo => (
        <TodoWidget
          key={todo.id}
          todo={todo}
          query={query}
          unfolded={unfolded}
          hasHandle={movesCompleted || !todo.isCompleted}
          selected={selectedIds?.has(todo.id)}
          onSelect={onSelect}
          dense
        />
      )}
      rowHeight={64}
    />
  );
}
