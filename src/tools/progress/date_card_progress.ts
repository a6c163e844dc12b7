import type { DateTime } from '../../base/time/date_time.ts';
import type { LifeSettings } from './life_settings.ts';
import { lifeProgress, type ProgressKind, progressAt, progressKinds } from './progress_kinds.ts';

/** How far each of them has run at the beginning of a day, today until now. Null without a birthday. */
export type DateCardProgress = ReadonlyMap<ProgressKind, number | null>;

interface DateCardInput {
  readonly now: DateTime;
  readonly weekStart: number;
  /** Comes first. */
  readonly featured: ProgressKind;
  readonly life: LifeSettings;
}

/** Only today has a progress of its own. */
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
