import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from './weeks.ts';

/** 休 where the user's own weekend marks say so, else empty. Statutory days off have a table of their own. */
export function workdayMarkForDate(
  date: DateTime,
  settings: Pick<AppSettings, 'weekendRestShowTypes' | 'weekendRestBigSmallWeekStartDate'>,
): '休' | '' {
  const { weekendRestShowTypes: types, weekendRestBigSmallWeekStartDate: start } = settings;
  if (types.length === 0 || date.weekday < 6) return '';
  const isSaturday = date.weekday === 6;
  if (!types.includes(3)) return types.includes(isSaturday ? 1 : 2) ? '休' : '';

  // Big and small weeks take turns. Without a first week nobody knows the free Saturdays, but Sundays are free in both.
  if (!start) return isSaturday ? '' : '休';
  if (date.epochDay < start.epochDay) return '';
  const weeks = firstDayOfWeek(date, 1).daysSince(firstDayOfWeek(start, 1)) / 7;
  return isSaturday && weeks % 2 === 1 ? '' : '休';
}
