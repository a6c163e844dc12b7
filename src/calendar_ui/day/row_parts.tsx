import { type ReactNode, useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { pointOf } from '../../ui_common/drag/use_gestures.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { openItemMenu } from '../items/open_item_menu.tsx';
import styles from './row_parts.module.css';

interface OpenItemButtonProps {
  readonly entry: ViewEntry;
  /** The day below which the row stands, in a list of days. */
  readonly day?: DateTime | undefined;
  /** Whether a press opens the form in place of the item to read, as for what is not planned yet. */
  readonly opensEditor?: boolean;
  /** Id of an element beside the button, such as the time: a screen reader reads that, too. */
  readonly describedBy?: string | undefined;
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/**
 * The part of a row that says what the item is. A press anywhere on the row opens the item, so the row is `position:
 * relative`. A long press, or one with the second button, opens its menu.
 */
export function OpenItemButton(props: OpenItemButtonProps) {
  const { entry, day = entry.start, opensEditor = false, describedBy, className, children } = props;
  const services = useContext(ServicesContext);
  return (
    <RowButton
      data-main
      className={className}
      aria-describedby={describedBy}
      onClick={({ currentTarget }) => {
        if (opensEditor) void services.get(itemEditorKey).editViewEntry(entry, currentTarget);
        else services.get(itemOpenerKey).openItem(entry, currentTarget, day);
      }}
      onContextMenu={event => {
        event.preventDefault();
        void openItemMenu(services, { entry, day, point: pointOf(event.nativeEvent) });
      }}
    >
      {children}
    </RowButton>
  );
}

interface ItemTickProps {
  readonly entry: Pick<ViewEntry, 'id' | 'completed'>;
  readonly size?: number | undefined;
  /** Whether the tick stands for the day that is shown, not for what is to be done next of a repeating todo. */
  readonly showsDay?: boolean;
}

/** The check mark of a todo. It takes the room of its circle, but a finger that presses beside that hits it, too. */
export function ItemTick({ entry: { id, completed }, size = 20, showsDay = true }: ItemTickProps) {
  return (
    <span className={styles.tick} style={{ width: size, height: size }}>
      <TodoCompletionToggle
        todoId={id}
        showsDay={showsDay}
        completedFallback={completed}
        iconSize={size}
        minTouchSize={2 * size + 4}
      />
    </span>
  );
}

interface ItemTitleProps extends Omit<OpenItemButtonProps, 'children' | 'day'> {
  /** The words of a search, which are marked in the title. */
  readonly query?: string;
}

export function ItemTitle({ entry: { title, completed }, className = '', query = '' }: ItemTitleProps) {
  return (
    <span className={completed ? `${className} ${styles.done}` : className}>
      {query ? <HighlightedText text={title} query={query} splitQuery /> : title}
    </span>
  );
}
