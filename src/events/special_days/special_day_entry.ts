import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';

/** A special day and the day it is counted down to. */
export interface SpecialDayEntry {
  readonly item: CalendarEvent;
  readonly nextDate: DateTime;
  /** Calendar days from today; negative when it is over and does not return. */
  readonly daysLeft: number;
}

/** Starred ones first, then what comes next. What is over follows. */
export function compareSpecialDays(a: SpecialDayEntry, b: SpecialDayEntry): number {
  return (
    Number(b.item.star) - Number(a.item.star) ||
    Number(a.daysLeft < 0) - Number(b.daysLeft < 0) ||
    a.daysLeft - b.daysLeft ||
    Number(a.item.title > b.item.title) - Number(a.item.title < b.item.title)
  );
}
