import { DateTime } from '../../base/time/date_time.ts';
import { lunarToSolar } from '../../calendar_core/lunar/lunar_to_solar.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { nextReturn, originDateOf, pickedDateOf } from './special_dates.ts';
import { compareSpecialDays, entriesOf, listedOnce, type SpecialDayEntry } from './special_day_entry.ts';

export interface Ages {
  /** 周岁: full years. */
  readonly zhouSui: number;
  /** 虚岁: one at birth, and one more with every lunar New Year. */
  readonly xuSui: number;
}

/** The ages are those of the next birthday, 0 without a year of birth. */
export interface BirthdayEntry extends SpecialDayEntry, Ages {}

/** The ages on a day. */
export function computeAge(birth: PickedDate, today: DateTime): Ages {
  const { year, month, day, isLunar, isLeapMonth } = birth;
  const lunarYear = lunarYearOf(today);
  const birthday = isLunar
    ? lunarToSolar(lunarYear, month, day, isLeapMonth)
    : DateTime.wall(today.year, month, day);
  const isAhead = birthday?.isAfter(today) ?? false;
  return {
    zhouSui: (isLunar ? lunarYear : today.year) - year - Number(isAhead),
    xuSui: lunarYear - (isLunar ? year : lunarYearOf(DateTime.wall(year, month, day))) + 1,
  };
}

/** The day of birth. Null without a plausible year. */
export function birthDate({ specialData, start }: CalendarEvent, today: DateTime): DateTime | null {
  if (specialData?.type !== 'birthday' || !start) return null;
  return specialData.hasKnownOriginYear(today.year) ? originDateOf(specialData, start) : null;
}

/** The next birthday from `today` on; before the birth the day of birth. */
export function nextBirthdayDate(item: CalendarEvent, today: DateTime): DateTime | null {
  if (item.specialData?.type !== 'birthday') return null;
  const birth = birthDate(item, today);
  return nextReturn(item, birth?.isAfter(today) ? birth : today);
}

export function buildBirthdayEntry(item: CalendarEvent, today: DateTime): BirthdayEntry | null {
  const { specialData, start } = item;
  const nextDate = nextBirthdayDate(item, today);
  if (!specialData || !start || !nextDate) return null;
  const ages = specialData.hasKnownOriginYear(today.year)
    ? computeAge(pickedDateOf(specialData, start), nextDate)
    : { zhouSui: 0, xuSui: 0 };
  return { item, nextDate, daysLeft: nextDate.daysSince(today), ...ages };
}

export function buildBirthdayEntries(
  items: readonly CalendarEvent[],
  today: DateTime,
): readonly BirthdayEntry[] {
  return listedOnce(entriesOf(items, item => buildBirthdayEntry(item, today))).sort(compareSpecialDays);
}
