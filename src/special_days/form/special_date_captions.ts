import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { lunarDayName, lunarMonthName } from '../../calendar_core/lunar/lunar_texts.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';

/** A picked date in words: 1965年5月3日, 农历1990年 八月十五. Without a year: 5月3日, 农历八月十五. */
export function pickedDateLabel(date: PickedDate, withoutYear = date.year === 0): string {
  const { year, month, day, isLunar, isLeapMonth } = date;
  if (!isLunar) return withoutYear ? monthDayText(date) : dateText(date);
  const exists = withoutYear || toSolarDate(date) !== null;
  const dayText = (exists && lunarDayName(day)) || `${day}日`;
  return `农历${withoutYear ? '' : `${year}年 `}${lunarMonthName(isLeapMonth ? -month : month)}${dayText}`;
}

/** The last day of a repeat, in the calendar of its item. */
export function untilDateLabel(until: DateTime, isLunar: boolean): string {
  const date = toPickedDate(until, isLunar);
  return date.isLunar ? pickedDateLabel(date).replace(' ', '') : until.formatDateKey();
}
