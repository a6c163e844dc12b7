import type { DateTime } from '../../base/time/date_time.ts';
import type { HolidayItem } from './holiday_item.ts';
import { holidayDatesInYear } from './holiday_rule.ts';

/** One day of a holiday. The calendar makes an item of it. */
export interface HolidayDay {
  /** The id of the calendar's item: "holiday_12_2025". The second day of the same holiday in one year ends in "_2". */
  readonly id: string;
  readonly holiday: HolidayItem;
  readonly date: DateTime;
}

interface HolidayYear {
  /** All days in order. Of several holidays on one day, the one that the day is named after comes first. */
  readonly days: readonly HolidayDay[];
  /** The holiday that a day is named after, by the number of the day since 1970. */
  readonly mainHolidays: ReadonlyMap<number, HolidayItem>;
}

/** On which days the enabled holidays of a list fall, worked out once a year. */
export class HolidayCalendar {
  private readonly years = new Map<number, HolidayYear>();

  constructor(private readonly holidays: readonly HolidayItem[]) {}

  /** The holidays from the first to the last day, both included. */
  holidaysBetween(first: DateTime, last: DateTime): readonly HolidayDay[] {
    const days: HolidayDay[] = [];
    for (let year = first.year; year <= last.year; year++) days.push(...this.yearOf(year).days);
    return days.filter(({ date }) => date.epochDay >= first.epochDay && date.epochDay <= last.epochDay);
  }

  mainHolidayOn(date: DateTime): HolidayItem | null {
    return this.yearOf(date.year).mainHolidays.get(date.epochDay) ?? null;
  }

  private yearOf(year: number): HolidayYear {
    const known = this.years.get(year);
    if (known) return known;
    const days = this.holidays
      .filter(holiday => holiday.enable)
      .flatMap(holiday =>
        holidayDatesInYear(holiday, year).map((date, index) => ({
          id: `holiday_${holiday.id}_${year}${index === 0 ? '' : `_${index + 1}`}`,
          holiday,
          date,
        })),
      )
      .sort((a, b) => a.date.daysSince(b.date) || compareRank(a.holiday, b.holiday));
    const mainHolidays = new Map<number, HolidayItem>();
    for (const { holiday, date } of days) {
      if (!mainHolidays.has(date.epochDay)) mainHolidays.set(date.epochDay, holiday);
    }
    const result = { days, mainHolidays };
    this.years.set(year, result);
    return result;
  }
}

function compareRank(a: HolidayItem, b: HolidayItem): number {
  return Number(b.isStar) - Number(a.isStar) || b.priority - a.priority;
}
