import type { DayLunarInfo } from '../calendar_core/festivals/day_labels.ts';

/** Whose number is red: weekends and 休, but no weekend on which people work. */
export function isRestDay({ date, badge }: DayLunarInfo): boolean {
  return badge === '休' || (date.weekday > 5 && badge !== '班');
}
