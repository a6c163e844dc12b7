import { parseInteger } from '../../base/text/stored_values.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime, epochDayOf } from '../../base/time/date_time.ts';
import { isValidCalendarDate } from '../../calendar_core/days/calendar_dates.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { CourseExceptionAction } from '../data/course_exception.ts';

// Cells as this app has written them, as a spreadsheet program has saved them, or as a person has typed them.

const yes = ['是', '1', 'true', 'yes', '启用'];
const no = ['否', '0', 'false', 'no', '停用'];

export function parseYesNo(cell: string, fallback: boolean): boolean {
  const text = cell.trim().toLowerCase();
  return yes.includes(text) || (!no.includes(text) && fallback);
}

export const exceptionActionNames: Readonly<Record<CourseExceptionAction, string>> = {
  cancel: '停课',
  reschedule: '调课',
  override: '覆盖',
};

export function parseExceptionAction(cell: string): CourseExceptionAction | null {
  const text = cell.trim().toLowerCase();
  const actions = ['cancel', 'reschedule', 'override'] as const;
  return actions.find(action => text === action || text === exceptionActionNames[action]) ?? null;
}

/** Reads a weekday: 周一, 星期一 or 1. */
export function parseWeekdayText(cell: string): number | null {
  const text = cell.trim().replace('星期', '周');
  const weekdays = [1, 2, 3, 4, 5, 6, 7];
  return weekdays.find(day => text === weekdayLabel(day, '周') || parseInteger(text) === day) ?? null;
}

/** Reads a date: 2025-09-01, or 45901 as spreadsheets count the days. */
export function parseSheetDate(cell: string): DateTime | null {
  const text = cell.trim();
  const [, year, month, day] = /^(\d{4})-?(\d\d)-?(\d\d)(?!\d)/.exec(text) ?? [];
  if (year !== undefined) {
    const isDate = isValidCalendarDate(Number(year), Number(month), Number(day));
    return isDate ? (DateTime.parse(text)?.date ?? null) : null;
  }
  const days = parseDecimal(text);
  if (days === null) return null;
  const date = DateTime.ofEpochDay(epochDayOf(1899, 12, 30) + Math.floor(days));
  return isValidCalendarDate(date.year, date.month, date.day) ? date : null;
}

/** The time of 8:00, 08:00:00, or 0.3333333 as spreadsheets write a part of a day. What is no time stays as it is. */
export function normalizeClockText(cell: string): string {
  const text = cell.trim();
  const [, hour, minute] = /^(\d{1,2}):(\d{2})(?::\d{2})?$/.exec(text) ?? [];
  if (Number(hour) <= 23 && Number(minute) <= 59) return String(new ClockTime(Number(hour), Number(minute)));
  const part = parseDecimal(text);
  if (part === null || part < 0 || part >= 1) return text;
  const minutes = Math.round(part * 1440) % 1440;
  return String(new ClockTime(Math.floor(minutes / 60), minutes % 60));
}

export function normalizeColorArgb(cell: string): string {
  const digits = cell.replace(/[^\da-f]/gi, '').toUpperCase();
  if (digits.length === 8) return digits;
  return digits.length === 6 ? `FF${digits}` : 'FF4C8EE8';
}

/** Reads reminders, in ascending order and each once. What is no time before a lesson is left out. */
export function parseReminderMinutesList(cell: string): readonly number[] {
  const minutes = cell.split(/[,，;；\s]+/).map(parseInteger);
  const valid = minutes.filter(value => value !== null).filter(value => value >= 0 && value <= 10_080);
  return [...new Set(valid)].sort((a, b) => a - b);
}

/** Reads a number, also 4.5E-2, as spreadsheets save small ones. */
function parseDecimal(text: string): number | null {
  return /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i.test(text) ? Number(text) : null;
}
