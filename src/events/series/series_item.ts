import type { Changes } from '../../base/record/record_fields.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarItem, ItemFields } from '../model/calendar_item.ts';

/** An event or a todo. */
export interface SeriesItem<Self> extends CalendarItem {
  copyWith(changes: Changes<ItemFields>): Self;
}

/** What the days of a series depend on beside the series itself. */
export interface SeriesContext {
  readonly expander: RecurrenceExpander;
  readonly statutoryDays: StatutoryDayTable;
}

/** Which occurrences the user means: the shown one, it and all later ones, or the whole series. */
export type SeriesScope = 'single' | 'future' | 'all';

/** All that one change of a series writes. It belongs in one transaction. */
export interface SeriesWrites<Item> {
  readonly added: readonly Item[];
  /** The series itself comes first, unless it is removed with its last day. */
  readonly updated: readonly Item[];
  readonly removed: readonly Item[];
  /** Starts of the days that were changed alone, and have something else than their series now. */
  readonly leftBehind?: readonly DateTime[];
}
