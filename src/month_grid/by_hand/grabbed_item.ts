import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { DragKind, type Drop } from '../../ui_common/drag/drag_layer.ts';
import type { MonthPageActions } from '../grid/month_page_options.ts';

/** An item of the calendar, taken hold of on one of its days. */
export interface GrabbedItem {
  readonly entry: ViewEntry;
  readonly day: DateTime;
}

export const calendarItemDrag = new DragKind<GrabbedItem>('calendarItem');

interface DayTarget {
  readonly onItemMoved: NonNullable<MonthPageActions['onItemMoved']>;
  /** Marks the days on which the item would be. */
  readonly show: (days: DaySpan) => Cancel;
}

/**
 * What letting go of an item on a day does. The item goes on by as many days as lie between the day that was taken hold
 * of and this one, and keeps its time and length.
 */
export function dropOnDay({ entry, day }: GrabbedItem, target: DateTime, { onItemMoved, show }: DayTarget) {
  const days = target.daysSince(day);
  if (days === 0) return null;
  const { first, last } = monthDaysOfSpan(entry);
  const start = entry.start.addDays(days).with({ second: 0, millisecond: 0, microsecond: 0 });
  const drop: Drop = {
    key: target.epochDay,
    label: `移到${monthDayText(target)}`,
    show: () => show({ first: first + days, last: last + days }),
    run: () => onItemMoved(entry, { start }),
  };
  return drop;
}
