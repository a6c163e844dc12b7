import { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import type { LifeSettings } from './life_settings.ts';
import { dayProgress, daysInYear, lifeProgress, type ProgressKind, progressKinds } from './progress_kinds.ts';

/** How far each of them has run at the beginning of a day, today until now. Null without a birthday. */
export type DateCardProgress = ReadonlyMap<ProgressKind, number | null>;

/** The featured kind comes first. Only today has a progress of its own. */
export function dateCardProgress(
  date: DateTime,
  now: DateTime,
  featured: ProgressKind,
  life: LifeSettings,
): DateCardProgress {
  const isToday = date.isSameDay(now);
  const today = isToday ? dayProgress(now) : 0;
  const values: Readonly<Record<ProgressKind, number | null>> = {
    day: today,
    week: (date.weekday - 1 + today) / 7,
    month: (date.day - 1 + today) / daysInMonth(date.year, date.month),
    year: date.daysSince(DateTime.wall(date.year)) / daysInYear(date.year),
    life: lifeProgress(life, date),
  };
  const kinds = progressKinds.filter(kind => kind !== 'day' || isToday);
  const first = kinds.includes(featured) ? [featured] : [];
  return new Map([...new Set([...first, ...kinds])].map(kind => [kind, values[kind]]));
}
