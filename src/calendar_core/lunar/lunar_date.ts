import { DateTime } from '../../base/time/date_time.ts';
import { dayGanzhi, Ganzhi } from './ganzhi.ts';
import { lunarDayName, lunarMonthName } from './lunar_texts.ts';
import { type LunarMonth, LunarYear, lunarMonthOf } from './lunar_year.ts';
import { type SolarTerm, solarTermAt, termIndexAt, termIndexOnDay } from './solar_terms.ts';

/** A moment in the Chinese calendar. */
export class LunarDate {
  private constructor(
    private readonly lunarMonth: LunarMonth,
    readonly day: number,
    /** The same moment as a clock shows it. */
    readonly solar: DateTime,
  ) {}

  /**
   * The lunar date of a moment. Null when the calendar does not know the day: it reaches from February 1899 to the end
   * of 2101.
   */
  static fromSolar(solar: DateTime): LunarDate | null {
    const { epochDay } = solar;
    const year = LunarYear.forYear(solar.year);
    const month =
      year && (year.monthOfDay(epochDay) ?? LunarYear.forYear(solar.year - 1)?.monthOfDay(epochDay));
    return month ? new LunarDate(month, epochDay - month.firstDay + 1, solar) : null;
  }

  /**
   * The midnight of a lunar day; the month is negative for a leap month. Fails for a date that does not exist, with a
   * text that the assistant passes on as it is.
   */
  static fromLunar(year: number, month: number, day: number): LunarDate {
    const found = lunarMonthOf(year, month);
    if (!found) throw new RangeError(`wrong lunar year ${year} month ${month}`);
    if (day < 1) throw new RangeError('lunar day must bigger than 0');
    if (day > found.dayCount) {
      throw new RangeError(`only ${found.dayCount} days in lunar year ${year} month ${month}`);
    }
    return new LunarDate(found, day, DateTime.ofEpochDay(found.firstDay + day - 1));
  }

  get year(): number {
    return this.lunarMonth.year;
  }

  /** The number of the month, from 1 to 12. A leap month has that of the month before it, made negative. */
  get month(): number {
    return this.lunarMonth.month;
  }

  /** The name of the month without 月: 正, 冬, 闰四. */
  get monthText(): string {
    return lunarMonthName(this.month).slice(0, -1);
  }

  /** Month and day in words: 正月初一, 闰二月初一, 腊月三十. */
  get monthDayText(): string {
    return lunarMonthName(this.month) + lunarDayName(this.day);
  }

  /** The pair of the year. It changes on the first day of the lunar year. */
  get yearGanzhi(): Ganzhi {
    return new Ganzhi(this.year - 4);
  }

  /** The pair of the month. It changes with every second solar term, from the midnight before it. */
  get monthGanzhi(): Ganzhi {
    return monthGanzhiOf(termIndexOnDay(this.solar));
  }

  /** The pair of the month, which here changes at the very minute of the solar term. */
  get monthGanzhiAtTime(): Ganzhi {
    return monthGanzhiOf(termIndexAt(this.solar));
  }

  get dayGanzhi(): Ganzhi {
    return dayGanzhi(this.solar.epochDay);
  }

  /** The pair of the day; from 23:00 on that of the next day. */
  get dayGanzhiAtTime(): Ganzhi {
    return dayGanzhi(this.solar.epochDay + (this.solar.hour === 23 ? 1 : 0));
  }

  /** The pair of the double hour that holds this moment. The first one lasts from 23:00 to 0:59. */
  get hourGanzhi(): Ganzhi {
    const branchIndex = Math.floor((this.solar.hour + 1) / 2) % 12;
    return new Ganzhi(this.dayGanzhiAtTime.position * 12 + branchIndex);
  }

  /** The day's thirteen double hours, of which the first and the last are only half in it. */
  get hourPillars(): readonly LunarDate[] {
    return [0, 1, 3, 5, 7, 9, 11, 13, 15, 17, 19, 21, 23].map(
      hour => new LunarDate(this.lunarMonth, this.day, this.solar.date.with({ hour })),
    );
  }

  /** The last solar term that began on this day or before. */
  get currentTerm(): SolarTerm | null {
    return solarTermAt(termIndexOnDay(this.solar));
  }

  /** The solar term that begins on this day. Empty when none does. */
  get solarTermName(): string {
    const term = this.currentTerm;
    return term?.start.epochDay === this.solar.epochDay ? term.name : '';
  }
}

function monthGanzhiOf(termIndex: number): Ganzhi {
  return new Ganzhi(Math.floor(termIndex / 2) + 1);
}
