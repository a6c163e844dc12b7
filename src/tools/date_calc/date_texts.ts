import type { DateTime } from '../../base/time/date_time.ts';
import { lunarOfCalcDate } from './calc_dates.ts';

/** The lunar date in words: 农历2025年闰六月初一 */
export function lunarFullText(date: DateTime): string {
  const lunar = lunarOfCalcDate(date);
  return lunar ? `农历${lunar.year}年${lunar.monthDayText}` : '该日期不在农历换算范围内';
}
