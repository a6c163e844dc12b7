import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { lunarOfCalcDate } from './calc_dates.ts';

/** 2025年7月5日 */
export function chineseDateText(date: DateTime): string {
  return formatCalendarDateLabel(toPickedDate(date), { prefix: false });
}

export function weekdayText(date: DateTime): string {
  return weekdayLabel(date.weekday, '星期');
}

/** 农历2025年闰六月初一 */
export function lunarFullText(date: DateTime): string {
  const lunar = lunarOfCalcDate(date);
  return lunar ? `农历${lunar.year}年${lunar.monthDayText}` : '该日期不在农历换算范围内';
}
