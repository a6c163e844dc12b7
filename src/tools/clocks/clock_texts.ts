/*
 * Turns times into the texts of the clocks, with hours, minutes and seconds at a fixed width.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';

/** A time with or without seconds: 09:05, 09:05:07 */
export function formatClockTime({ hour, minute, second }: DateTime, showsSeconds: boolean): string {
  const parts = showsSeconds ? [hour, minute, second] : [hour, minute];
  return parts.map(twoDigits).join(':');
}

/**
 * Pads but never cuts: 7 becomes 07, and 12 stays as it is.
 */
export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/** A day with its weekday: 3月7日  周日 */
export function formatMonthDayWeekday(time: DateTime): string {
  return `${monthDayText(time)}  ${weekdayLabel(time.weekday, '周')}`;
}
