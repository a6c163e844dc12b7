import type { ReactNode } from 'react';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './row_parts.module.css';

interface OpenItemButtonProps {
  readonly entry: ViewEntry;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** What a row says of its item. A press anywhere on the row opens it, so the row is `position: relative`. */
export function OpenItemButton({ entry, className = '', children }: OpenItemButtonProps) {
  const opener = useService(itemOpenerKey);
  return (
    <button
      type="button"
      className={`${styles.open} ${className}`}
      onClick={event => opener.openItem(entry, event.currentTarget)}
    >
      {children}
    </button>
  );
}

interface ItemTickProps {
  readonly entry: ViewEntry;
  readonly size?: number | undefined;
}

/** The check mark of a todo on its day. It takes the room of its circle, but a finger finds it also beside that. */
export function ItemTick({ entry: { id, completed }, size = 20 }: ItemTickProps) {
  return (
    <span className={styles.tick} style={{ width: size, height: size }}>
      <TodoCompletionToggle
        todoId={id}
        showsDay
        completedFallback={completed}
        iconSize={size}
        minTouchSize={2 * size + 4}
      />
    </span>
  );
}

export function ItemTitle({
  entry: { title, completed },
  className = '',
}: Omit<OpenItemButtonProps, 'children'>) {
  return <span className={completed ? `${className} ${styles.done}` : className}>{title}</span>;
}
