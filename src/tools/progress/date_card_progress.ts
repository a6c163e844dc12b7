import type { DateTime } from '../../base/time/date_time.ts';
import type { LifeSettings } from './life_settings.ts';
import { lifeProgress, type ProgressKind, progressAt, progressKinds } from './progress_kinds.ts';

/**
 * How much of each period is over, from 0 to 1: today until now, on other days until their beginning. Null for a life
 * without a birthday.
 */
export type DateCardProgress = ReadonlyMap<ProgressKind, number | null>;

interface DateCardInput {
  readonly now: DateTime;
  readonly weekStart: number;
  /** The kind that comes first. */
  readonly featured: ProgressKind;
  readonly life: LifeSettings;
}

/** The progress for the card of a day. Only today shows how much of the day is over. */
export function dateCardProgress(
  date: DateTime,
  { now, weekStart, featured, life }: DateCardInput,
): DateCardProgress {
  const isToday = date.isSameDay(now);
  const at = isToday ? now : date.date;
  const kinds = progressKinds.filter(kind => kind !== 'day' || isToday);
  const first = kinds.includes(featured) ? [featured] : [];
  return new Map(
    [...new Set([...first, ...kinds])].map(kind => [
      kind,
      kind === 'life' ? lifeProgress(life, date) : progressAt(kind, at, weekStart),
    ]),
  );
}
