/*
 * Rebuilds the start, the end and the special data of an event from the flat fields of a cloud
 * row. Missing numbers of the start count as 0, and those of the end are borrowed from the start.
 * A year that is not known gives way to the current one or one soon after it, before the date is
 * converted and gets its hour and minute.
 */
import type { SpecialEventType } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { isSet, parseInteger } from '../../base/text/stored_values.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import { isPlausibleBirthYear, SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { dateOfCloud } from './cloud_dates.ts';

type Dates = Pick<CalendarEvent, 'start' | 'end' | 'specialData'>;

const startKeys = ['start_year', 'start_month', 'start_day', 'start_hour', 'start_min'];
const endKeys = ['end_year', 'end_month', 'end_day', 'end_hour', 'end_min'];

/** When an event is, by its flat fields. Those of a lunar one are lunar, and special days may have no year. */
export function readFlatDates(row: JsonObject, type: SpecialEventType, currentYear: number): Dates {
  const first = startKeys.map(key => parseInteger(row[key]) ?? 0);
  // Both key lists must keep the same order, since a missing number is taken from the same place
  // in the start. A start of 2027-03-05 09:30 with only `end_hour` 10 ends on that day at 10:30.
  const last = endKeys.map((key, place) => parseInteger(row[key]) ?? first[place] ?? 0);
  const [originYear = 0, month = 0, day = 0] = first;
  const isLunar = isSet(row.is_lunar);
  const isYearKnown = type === 'birthday' ? isPlausibleBirthYear(originYear, currentYear) : originYear > 0;
  const data = new SpecialDateData({
    type,
    isLunar,
    isLeapMonth: isSet(row.start_leap_month),
    endLeapMonth: isSet(row.end_leap_month),
    repeatEndLeapMonth: isSet(row.repeat_end_leap_month),
    originYear: isYearKnown ? originYear : 0,
    lunarMonth: (isLunar && month) || null,
    lunarDay: (isLunar && day) || null,
  });
  // A lunar event of type `none` keeps its data too.
  const specialData = type === 'none' && !isLunar ? null : data;
  // An ordinary event needs a year, while one with special data can do without. The special data
  // is returned even when there are no dates.
  if (month < 1 || day < 1 || (!isYearKnown && !specialData)) return { start: null, end: null, specialData };

  const otherYear = isLunar ? currentYear : nextYearWithMonthDay(month, day, currentYear);
  const dateOf = (
    [year = 0, ownMonth = 0, ownDay = 0, hour = 0, minute = 0]: readonly number[],
    isLeap: boolean,
  ) => {
    // A 0 in the end's own year, month or day also falls back here, because `??` above lets a
    // stored 0 through.
    const date = { year: (isYearKnown && year) || otherYear, month: ownMonth || month, day: ownDay || day };
    return dateOfCloud(date, isLunar, isLeap).with({ hour, minute });
  };
  const start = dateOf(first, data.isLeapMonth);
  const end = dateOf(last, data.endLeapMonth);
  // An end before the start would make a negative length, so the event then ends as it starts.
  return { start, end: end.isBefore(start) ? start : end, specialData };
}

/** 29 February needs a leap year. */
function nextYearWithMonthDay(month: number, day: number, currentYear: number): number {
  // Leap years can lie eight years apart, as 2096 and 2104 do, and nine candidates cover that gap.
  // For 29 February and 2027 this finds 2028. A day that fits none of them, such as 31 April, gets
  // the current year.
  const years = Array.from({ length: 9 }, (_, later) => currentYear + later);
  return years.find(year => day <= daysInMonth(year, month)) ?? currentYear;
}
