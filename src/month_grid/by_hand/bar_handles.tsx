import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { canEditOccurrence } from '../../events/operations/calendar_rights.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { PlacedBar } from '../bars/placed_bar.ts';
import styles from './bar_handles.module.css';
import type { ItemHands } from './item_hands.ts';

interface BarHandlesProps {
  readonly hands: ItemHands;
  /** The bars of one row of days. */
  readonly bars: readonly PlacedBar[];
}

/** The handles at the ends of the item under the mouse, and of the one on which a finger has rested. */
export function BarHandles({ hands, bars }: BarHandlesProps) {
  // The mouse passes over many bars while months scroll by: only the row concerned draws anew.
  const ownId = ({ value }: { readonly value: string | null }) =>
    bars.some(({ entry }) => entry.id === value && entry.allDay) ? value : null;
  const selectedId = useNotifier(hands.selectedItemId, () => ownId(hands.selectedItemId));
  const hoveredId = useNotifier(hands.hoveredItemId, () => ownId(hands.hoveredItemId));
  const calendars = useService(calendarAccountManagerKey);
  return bars
    .filter(({ entry: { id, allDay } }) => allDay && (id === selectedId || id === hoveredId))
    .filter(({ entry }) => canEditOccurrence(calendars, entry))
    .flatMap(bar => [
      !bar.beginsEarlier && <Handle key={`start ${bar.column}`} bar={bar} edge="start" />,
      !bar.endsLater && <Handle key={`end ${bar.column}`} bar={bar} edge="end" />,
    ]);
}

interface HandleProps {
  readonly bar: PlacedBar;
  readonly edge: 'start' | 'end';
}

function Handle({ bar: { entry, lane, laneSpan, column, dayCount }, edge }: HandleProps) {
  return (
    <li
      aria-hidden
      data-item={entry.id}
      data-edge={edge}
      className={`${styles.handle} ${styles[edge]}`}
      style={{
        gridArea: `${lane + 1} / ${column + 1} / span ${laneSpan} / span ${dayCount}`,
        color: entry.color === null ? 'var(--cv-accent)' : cssColor(entry.color),
      }}
    />
  );
}
