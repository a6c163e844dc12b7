import type { DayLunarInfo } from '../calendar_core/festivals/day_labels.ts';

/** Whether the number of a day is red: on weekends and 休, but not on a weekend on which people work. */
export function isRestDay({ date, badge }: DayLunarInfo): boolean {
  return badge === '休' || (date.weekday > 5 && badge !== '班');
}
