import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { LifeSettings } from './life_settings.ts';
import { lifeProgress, type ProgressKind, progressAt, stretchOf } from './progress_kinds.ts';

export interface TimeProgress {
  /** The share that is over, from 0 to 1. Null for a life without a birthday. */
  readonly value: number | null;
  /** The time that is left: 余 3天. */
  readonly note: string;
}

/** How much of the present day, week, month, year and life is over. */
export function timeProgressAt(
  now: DateTime,
  weekStart: number,
  life: LifeSettings,
): Readonly<Record<ProgressKind, TimeProgress>> {
  const withDaysLeft = (kind: 'week' | 'month' | 'year'): TimeProgress => ({
    value: progressAt(kind, now, weekStart),
    note: `余 ${Math.floor(stretchOf(kind, now, weekStart).next.since(now) / (24 * 60 * microsPerMinute))}天`,
  });
  const minutesLeft = 24 * 60 - now.hour * 60 - now.minute;
  return {
    day: {
      value: progressAt('day', now, weekStart),
      note: `余 ${Math.floor(minutesLeft / 60)}时${minutesLeft % 60}分`,
    },
    week: withDaysLeft('week'),
    month: withDaysLeft('month'),
    year: withDaysLeft('year'),
    life: { value: lifeProgress(life, now.date), note: `目标 ${life.targetAge} 岁` },
  };
}
