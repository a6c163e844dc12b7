import { useMemo, useState } from 'react';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { RevealedRow } from '../../ui_common/lists/lazy_rows.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';

interface DroppedTodo {
  /** The row that `LazyRows` has to bring into sight. */
  readonly revealed: RevealedRow<TodoItem> | null;
  /** To be called once the dropped todo is stored. */
  readonly onDropped: (id: string) => void;
}

/**
 * Brings a dropped todo into sight at its new place, which its date may put far from where it was let go; a new one,
 * too.
 */
export function useDroppedTodo({ onMoved, newId }: Pick<TodoViewProps, 'onMoved' | 'newId'>): DroppedTodo {
  const [droppedId, setDroppedId] = useState<string | null>(null);
  const shownId = droppedId ?? newId;
  const revealed = useMemo(
    () => shownId && { isRow: ({ id }: TodoItem) => id === shownId, onSeen: () => setDroppedId(null) },
    [shownId],
  );
  const onDropped = (id: string) => {
    onMoved();
    setDroppedId(id);
  };
  return { revealed: revealed || null, onDropped };
}
