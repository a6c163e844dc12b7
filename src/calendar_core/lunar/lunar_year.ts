import { DateTime } from '../../base/time/date_time.ts';
import { lunarTableRow } from './lunar_table.ts';

export interface LunarMonth {
  readonly year: number;
  /** The number of the month, from 1 to 12. A leap month has that of the month before it, made negative. */
  readonly month: number;
  readonly dayCount: number;
  /** Days since 1970-01-01. */
  readonly firstDay: number;
}

const knownYears = new Map<number, LunarYear | null>();

export class LunarYear {
  private constructor(
    readonly year: number,
    /** The month that a leap month follows, 0 for none. */
    readonly leapMonth: number,
    readonly months: readonly LunarMonth[],
  ) {}

  /** The lunar year with this number. Null outside the years that the calendar knows. */
  static forYear(year: number): LunarYear | null {
    const known = knownYears.get(year);
    if (known !== undefined) return known;
    const built = LunarYear.build(year);
    knownYears.set(year, built);
    return built;
  }

  private static build(year: number): LunarYear | null {
    const row = lunarTableRow(year);
    if (!row) return null;
    const { leapMonth, monthLengths } = row;
    const numbers = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
    if (leapMonth > 0) numbers.splice(leapMonth, 0, -leapMonth);
    let nextDay = DateTime.parse(row.firstDay)?.epochDay ?? 0;
    const months = numbers.map((month, index) => {
      const firstDay = nextDay;
      const dayCount = 29 + Number(monthLengths.charAt(index));
      nextDay += dayCount;
      return { year, month, dayCount, firstDay };
    });
    return new LunarYear(year, leapMonth, months);
  }

  /** The month with this number, which is negative for a leap month. Null when the year does not have it. */
  findMonth(month: number): LunarMonth | null {
    return this.months.find(found => found.month === month) ?? null;
  }

  monthOfDay(epochDay: number): LunarMonth | null {
    return (
      this.months.find(({ firstDay, dayCount }) => epochDay >= firstDay && epochDay < firstDay + dayCount) ??
      null
    );
  }
}

export function lunarMonthOf(lunarYear: number, month: number): LunarMonth | null {
  return LunarYear.forYear(lunarYear)?.findMonth(month) ?? null;
}
