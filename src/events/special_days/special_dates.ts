import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarYearOf } from '../../calendar_core/lunar/lunar_year_of.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { specialDateInYear } from '../../calendar_core/recurrence/special_date_in_year.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';

/** The date as the user picked it: in its own calendar, and in the year in which it all began if that is known. */
export function pickedDateOf(data: SpecialDateData, start: DateTime): PickedDate {
  const { isLunar, isLeapMonth, originYear, lunarMonth, lunarDay } = data;
  const own = (isLunar && LunarDate.fromSolar(start)) || start;
  const year = originYear > 1 ? originYear : own.year;
  // Lunar fields may be left from before the date became a solar one.
  if (!isLunar) return { year, month: own.month, day: own.day, isLunar, isLeapMonth: false };
  const month = lunarMonth ?? own.month;
  return {
    year,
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

/** The first day from `from` on that a birthday or anniversary returns on, as the calendar shows it. */
export function nextReturn(item: CalendarEvent, from: DateTime): DateTime | null {
  const { specialData: data, start, recurrence: rule, exDates } = item;
  if (!data || !start) return null;
  const first = from.isBefore(start.date) ? start.date : from;
  const yearOf = (date: DateTime) => (data.isLunar ? lunarYearOf(date) : date.year);
  const year = yearOf(first);
  // This year's may be over, and each of the next ones cancelled.
  let lastYear = year + 2 + (exDates?.length ?? 0);
  if (rule?.count) lastYear = Math.min(lastYear, yearOf(start) + rule.count - 1);
  for (let candidate = year; candidate <= lastYear; candidate++) {
    const date = specialDateInYear(data, start, candidate);
    if (!date || date.isBefore(first) || exDates?.some(exDate => exDate.isSameDay(date))) continue;
    return rule?.until && date.epochDay > rule.until.toDeviceTime().epochDay ? null : date;
  }
  return null;
}
