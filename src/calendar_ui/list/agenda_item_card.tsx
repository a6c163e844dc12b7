import CheckBoxOutlineBlankRounded from '@mui/icons-material/CheckBoxOutlineBlankRounded';
import CheckBoxRounded from '@mui/icons-material/CheckBoxRounded';
import { type CSSProperties, memo, useId } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { highlightedOccurrenceKey } from '../../events/range/highlighted_occurrence.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { timeLines } from '../day/agenda_item_texts.ts';
import { foundText } from '../day/found_text.ts';
import { EntryIcon, leadingIcon } from '../day/item_icons.tsx';
import { ItemTick, ItemTitle, OpenItemButton } from '../day/row_parts.tsx';
import { useItemColor } from '../day/use_item_color.tsx';
import styles from './agenda_item_card.module.css';

interface AgendaItemCardProps {
  readonly entry: ViewEntry;
  /** The day below which the card stands, as `epochDay`. If missing, the day on which the item begins. */
  readonly day?: number | undefined;
  /** The words of the search that has found the item. */
  readonly query?: string;
  /** What kind of item it is, in the place of its time. */
  readonly kindLabel?: string | undefined;
  /** Whether this item is picked, while the user picks several. */
  readonly isPicked?: boolean;
  /** Called in place of opening the item, while the user picks several. */
  readonly onPick?: () => void;
}

/** The card of an item below one of its days. All cards are equally high. */
export const AgendaItemCard = memo(function AgendaItemCard(props: AgendaItemCardProps) {
  const { entry, day = entry.start.epochDay, query = '', kindLabel, isPicked, onPick } = props;
  const { id, kind, categoryId, description, location } = entry;
  const timeId = useId();
  const agenda = useService(agendaItemsKey);
  const highlighted = useService(highlightedOccurrenceKey);
  const isHighlighted = useNotifier(highlighted, () => highlighted.holds(entry));
  const LeadingIcon = leadingIcon(entry);
  // Of a lesson, the way there is more urgent than who teaches.
  const notes = categoryId === courseCategoryId ? [location, description] : [description, location];
  const note = agenda.otherItem(id)?.lockedText ?? foundText(notes, query);
  const texts = (
    <>
      <ItemTitle entry={entry} query={query} className={styles.title} />
      {note && (
        <span className={styles.note}>
          <HighlightedText text={note} query={query} splitQuery />
        </span>
      )}
    </>
  );
  const PickMark = isPicked ? CheckBoxRounded : CheckBoxOutlineBlankRounded;
  return (
    <li
      className={isHighlighted ? `${styles.card} ${styles.highlighted}` : styles.card}
      style={{ '--own': cssColor(useItemColor(entry.color)) } as CSSProperties}
      data-row={id}
    >
      {onPick && <PickMark className={styles.pick} />}
      <span id={timeId} className={styles.time}>
        {kindLabel ?? timeLines(entry, day)}
      </span>
      {kind === 'todo' && !onPick && <ItemTick entry={entry} size={18} />}
      {LeadingIcon && <EntryIcon entry={entry} Icon={LeadingIcon} size={18} className={styles.kind} />}
      {onPick ? (
        <RowButton aria-pressed={isPicked} aria-describedby={timeId} onClick={onPick}>
          {texts}
        </RowButton>
      ) : (
        <OpenItemButton
          entry={entry}
          day={DateTime.ofEpochDay(day)}
          opensEditor={kind === 'todo' && kindLabel !== undefined}
          describedBy={timeId}
        >
          {texts}
        </OpenItemButton>
      )}
    </li>
  );
});
