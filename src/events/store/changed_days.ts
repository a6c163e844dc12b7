import type { DaySpan } from '../../storage/day_changes.ts';
import type { ItemChange } from '../../storage/item_edit.ts';
import type { CalendarItem } from '../model/calendar_item.ts';

/** The days on which changed items may have shown, or may show now. */
export function changedDays(changes: readonly ItemChange<CalendarItem>[]): readonly DaySpan[] {
  return changes.flatMap(({ before, after }) => [...daysOf(before), ...daysOf(after)]);
}

/** The days on which an item may show. A repeating one is not followed to its end: any later day may be one of them. */
function daysOf(item: CalendarItem | null): readonly DaySpan[] {
  const first = item?.deviceStart()?.epochDay;
  if (!item || first === undefined) return [];
  // The milestones of an anniversary count from the year it began, which may lie long before the stored start.
  if (item.specialData?.type === 'anniversary') {
    return [{ first: Number.NEGATIVE_INFINITY, last: Number.POSITIVE_INFINITY }];
  }
  const last = item.recurrence ? Number.POSITIVE_INFINITY : (item.deviceEnd()?.epochDay ?? first);
  return [{ first, last }];
}
