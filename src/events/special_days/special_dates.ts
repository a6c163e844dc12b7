import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { specialDateInYear } from '../../calendar_core/recurrence/special_date_in_year.ts';

/** The date as the user picked it: in its own calendar, and in the year in which it all began if that is known. */
export function pickedDateOf(data: SpecialDateData, start: DateTime): PickedDate {
  const { isLunar, isLeapMonth, originYear, lunarMonth, lunarDay } = data;
  const own = (isLunar && LunarDate.fromSolar(start)) || start;
  const month = lunarMonth ?? own.month;
  return {
    year: originYear > 1 ? originYear : own.year,
    month: Math.abs(month),
    day: lunarDay ?? own.day,
    isLunar,
    isLeapMonth: isLeapMonth || month < 0,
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
