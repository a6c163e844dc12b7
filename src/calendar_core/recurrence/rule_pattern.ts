import type { DateTime } from '../../base/time/date_time.ts';
import { type DayPattern, dayPatternOf } from './day_patterns.ts';
import { lunarPatternOf } from './lunar_day_patterns.ts';
import type { RecurrenceRule } from './recurrence_rule.ts';
import type { SpecialDateData } from './special_date_data.ts';

/** The days that a rule names, in the calendar that it goes by. */
export function patternOf(
  rule: RecurrenceRule,
  start: DateTime,
  specialData: SpecialDateData | null,
): DayPattern {
  return specialData && returnsOnLunarDay(rule, specialData)
    ? lunarPatternOf(rule, specialData, start)
    : dayPatternOf(rule, start);
}

/** Whether an item returns on a day of the lunar calendar. Days and weeks are the same in both calendars. */
export function returnsOnLunarDay(
  { frequency }: RecurrenceRule,
  specialData: SpecialDateData | null,
): boolean {
  return Boolean(specialData?.isLunar) && (frequency === 'monthly' || frequency === 'yearly');
}
