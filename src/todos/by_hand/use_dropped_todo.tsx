import { useMemo, useState } from 'react';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { RevealedRow } from '../../ui_common/lists/lazy_rows.tsx';

interface DroppedTodo {
  /** For `LazyRows`. */
  readonly revealed: RevealedRow<TodoItem> | null;
  /** To be called once it is stored. */
  readonly onDropped: (id: string) => void;
}

/** A todo comes into sight at its new place, which its date may put far from where it was let go. */
export function useDroppedTodo(onMoved: () => void): DroppedTodo {
  const [droppedId, setDroppedId] = useState<string | null>(null);
  const revealed = useMemo(
    () => droppedId && { isRow: ({ id }: TodoItem) => id === droppedId, onSeen: () => setDroppedId(null) },
    [droppedId],
  );
  const onDropped = (id: string) => {
    onMoved();
    setDroppedId(id);
  };
  return { revealed: revealed || null, onDropped };
}
