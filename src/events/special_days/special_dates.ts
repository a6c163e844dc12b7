import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { specialDateInYear } from '../../calendar_core/recurrence/special_date_in_year.ts';

/** The date as the user picked it: a lunar one in the lunar calendar, a birthday in the year of birth if there is one. */
export function pickedDateOf(data: SpecialDateData, start: DateTime): PickedDate {
  const { isLunar, isLeapMonth, originYear, lunarMonth, lunarDay } = data;
  const own = (isLunar && LunarDate.fromSolar(start)) || start;
  return {
    year: originYear > 1 ? originYear : own.year,
    month: Math.abs(lunarMonth ?? own.month),
    day: lunarDay ?? own.day,
    isLunar,
    isLeapMonth,
  };
}

/** The day on which it all began. Null without a year, and for 29 February of a common year. */
export function originDateOf(data: SpecialDateData, start: DateTime): DateTime | null {
  if (data.originYear <= 1) return null;
  const date = specialDateInYear(data, start, data.originYear);
  return data.isLunar || date?.day === start.day ? date : null;
}

/** The first day from `from` on that the special date returns on. */
export function nextReturn(data: SpecialDateData, start: DateTime, from: DateTime): DateTime | null {
  const year = data.isLunar ? lunarYearOf(from) : from.year;
  const dates = [year, year + 1, year + 2].map(candidate => specialDateInYear(data, start, candidate));
  return dates.find(date => date && !date.isBefore(from)) ?? null;
}

/** Until the lunar New Year a day belongs to the year before. */
export function lunarYearOf(date: DateTime): number {
  return LunarDate.fromSolar(date)?.year ?? date.year;
}
