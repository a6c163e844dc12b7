import type { DateTime } from '../base/time/date_time.ts';
import { daysInMonth, nthWeekdayOfMonth } from '../calendar_core/days/calendar_dates.ts';
import { firstDayOfWeek } from '../calendar_core/days/weeks.ts';

/** Places the examples around the day on which they are made, so that they always look current. */
export class DemoSeedClock {
  private readonly today: DateTime;

  constructor(readonly now: DateTime) {
    this.today = now.date;
  }

  daysFromToday(days: number, hour = 9, minute = 0): DateTime {
    return this.today.addDays(days).with({ hour, minute });
  }

  /** A weekday of a week, from 1 Monday to 7 Sunday. This week is 0. */
  dayInWeek(week: number, weekday: number, hour = 9, minute = 0): DateTime {
    return firstDayOfWeek(this.today, 1)
      .addDays(week * 7 + weekday - 1)
      .with({ hour, minute });
  }

  /** The day with this number in a later month. In a shorter month, its last day. */
  dayOfMonthAhead(months: number, day: number, hour = 9, minute = 0): DateTime {
    const first = this.today.with({ month: this.today.month + months, day: 1 });
    return first.with({ day: Math.min(day, daysInMonth(first.year, first.month)), hour, minute });
  }

  lastSaturdayOfMonth(hour: number, minute = 0): DateTime {
    return nthWeekdayOfMonth(this.today.year, this.today.month, -1, 6).with({ hour, minute });
  }

  thirdWednesdayOfMonth(hour: number, minute = 0): DateTime {
    return nthWeekdayOfMonth(this.today.year, this.today.month, 3, 3).with({ hour, minute });
  }
}
