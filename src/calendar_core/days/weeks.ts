import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { type DateTime, epochDayOf } from '../../base/time/date_time.ts';

const weekdayCharacters = ['一', '二', '三', '四', '五', '六', '日'];

/** The name of a weekday: "星期三" for 3 and the prefix "星期". Empty outside 1 Monday to 7 Sunday. */
export function weekdayLabel(weekday: number, prefix = ''): string {
  const character = weekdayCharacters[weekday - 1];
  return character === undefined ? '' : prefix + character;
}

/** The headings of a week's columns. */
export function weekdayHeaderLabels(weekStart: number): readonly string[] {
  return [...weekdayCharacters.slice(weekStart - 1), ...weekdayCharacters.slice(0, weekStart - 1)];
}

/** The column of a day in a week that begins on `weekStart` (1 Monday to 7 Sunday), from 0. */
export function weekColumnOfDate(date: DateTime, weekStart: number): number {
  return (date.weekday - weekStart + 7) % 7;
}

export function firstDayOfWeek(date: DateTime, weekStart: number): DateTime {
  return date.addDays(-weekColumnOfDate(date, weekStart));
}

/** The number of the week from Monday to Sunday. Week 1 holds the first Thursday of the year. */
export function isoWeekNumber(date: DateTime): number {
  const thursday = date.addDays(4 - date.weekday);
  return Math.floor((thursday.epochDay - epochDayOf(thursday.year, 1, 1)) / 7) + 1;
}

/**
 * The week number that the calendar shows. All days of a row have the same number, that of its Thursday, whichever
 * weekday begins the row. When the user counts from a date of their own, days outside that range have none.
 */
export function weekNumberLabel(
  date: DateTime,
  settings: Pick<AppSettings, 'weekStart' | 'customWeekStartDate' | 'customWeekEndDate'>,
): string {
  const { weekStart, customWeekStartDate: start, customWeekEndDate: end } = settings;
  const firstDay = firstDayOfWeek(date, weekStart);
  if (!start || !end) return String(isoWeekNumber(firstDay.addDays((11 - weekStart) % 7)));
  if (date.epochDay < start.epochDay || date.epochDay > end.epochDay) return '';
  return String(firstDay.daysSince(firstDayOfWeek(start, weekStart)) / 7 + 1);
}

/**
 * The week number of several days in a row. A count of the user's own may begin among them: the first day that has a
 * number tells it.
 */
export function weekNumberOfDays(
  first: DateTime,
  count: number,
  settings: Parameters<typeof weekNumberLabel>[1],
): string {
  for (let day = 0; day < count; day++) {
    const label = weekNumberLabel(first.addDays(day), settings);
    if (label) return label;
  }
  return '';
}
