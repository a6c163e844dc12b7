/*
 * Turns holiday periods and make-up workdays into the short Chinese texts that the schedule shows.
 */
import type { DateTime } from '../../../base/time/date_time.ts';
import { monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import type { HolidayPeriod } from './holiday_periods.ts';

/** The days of a holiday: 10月1日—10月8日 */
export function holidayPeriodRangeText({ firstDay, lastDay }: HolidayPeriod): string {
  return firstDay.isSameDay(lastDay)
    ? monthDayText(firstDay)
    : `${monthDayText(firstDay)}—${monthDayText(lastDay)}`;
}

/** A make-up workday: 9月28日(周日)上班 */
export function makeUpWorkdayText(day: DateTime): string {
  return `${monthDayText(day)}(${weekdayLabel(day.weekday, '周')})上班`;
}

export function holidayPeriodStatus({ firstDay }: HolidayPeriod, today: DateTime): string {
  // Counted from the first day alone: the day before it gives 1 and `还有1天`, the day itself 0, and
  // the day after it -1, which reads as past.
  const days = firstDay.daysSince(today);
  if (days === 0) return '今天';
  return days < 0 ? '已过去' : `还有${days}天`;
}
