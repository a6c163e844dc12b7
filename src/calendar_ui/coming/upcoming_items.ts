import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, dayText } from '../../calendar_core/days/date_texts.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { type HiddenItems, hiddenItems } from '../day/hidden_items.ts';
import { ShownDaysState } from '../day/shown_days.ts';

export interface UpcomingItemsInput {
  readonly services: Services;
  /** How many days to show, from today on. */
  readonly dayCount: number;
}

/**
 * Tells whether an item is still to come: it begins today or later, or is a todo of yesterday, which may still wait to
 * be done.
 */
export function isUpcoming(placed: PlacedEntry, { epochDay }: DateTime): boolean {
  // The place is asked first, since the entry itself is only worked out when somebody looks at it.
  return placed.first >= epochDay || (placed.first === epochDay - 1 && placed.entry.kind === 'todo');
}

export class UpcomingItemsState extends ShownDaysState<UpcomingItemsInput> {
  get entries(): readonly ViewEntry[] {
    const { first, last } = this.shownDays;
    const agenda = this.props.services.get(agendaItemsKey);
    const placed = agenda.placedEntriesOfRange(first, last, { isView: true });
    return placed.filter(one => isUpcoming(one, this.today)).map(({ entry }) => entry);
  }

  get hiddenItems(): HiddenItems | undefined {
    const { first, last } = this.shownDays;
    return hiddenItems(this.props.services, first, last);
  }

  daysAway({ start }: ViewEntry): number {
    return start.daysSince(this.today);
  }

  protected override get shownDays() {
    const { today } = this;
    return { first: today.addDays(-1), last: today.addDays(this.props.dayCount - 1) };
  }
}

/** When an item begins: "6月1日 周日  09:30". Midnight is left out, since it says nothing. */
export function upcomingDateText({ start, allDay }: ViewEntry): string {
  return dayText(start) + (allDay || start.isMidnight ? '' : `  ${clockText(start)}`);
}
