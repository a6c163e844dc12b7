import type { DateTime } from '../../base/time/date_time.ts';
import { dayInMonth, firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

/** What a `PagedMonth` shows: a month, and the chosen day in it. */
export class ChosenDay {
  monthIndex: number;
  /** The number of the chosen day in its month. It is kept while shorter months are passed. */
  private dayOfMonth: number;

  constructor(day: DateTime) {
    this.monthIndex = monthIndexSince1900(day);
    this.dayOfMonth = day.day;
  }

  get day(): DateTime {
    return dayInMonth(firstOfMonthSince1900(this.monthIndex), this.dayOfMonth);
  }

  set day(day: DateTime) {
    this.monthIndex = monthIndexSince1900(day);
    this.dayOfMonth = day.day;
  }
}
