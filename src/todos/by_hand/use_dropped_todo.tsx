import { useMemo, useState } from 'react';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { RevealedRow } from '../../ui_common/lists/lazy_rows.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';

interface DroppedTodo {
  /** For `LazyRows`. */
  readonly revealed: RevealedRow<TodoItem> | null;
  /** To be called once it is stored. */
  readonly onDropped: (id: string) => void;
}

/** A todo comes into sight at its new place, which its date may put far from where it was let go; a new one does, too. */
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
