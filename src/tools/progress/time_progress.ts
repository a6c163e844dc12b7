import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { LifeSettings } from './life_settings.ts';
import { dayProgress, fraction, lifeProgress, type ProgressKind } from './progress_kinds.ts';

export interface TimeProgress {
  /** From 0 to 1. Null without a birthday. */
  readonly value: number | null;
  /** What is left: 余 3天. */
  readonly note: string;
}

/** How far the present day, week, month, year and life have run. */
export function timeProgressAt(
  now: DateTime,
  weekStart: number,
  life: LifeSettings,
): Readonly<Record<ProgressKind, TimeProgress>> {
  const { year, month } = now;
  const week = firstDayOfWeek(now.date, weekStart);
  const between = (first: DateTime, next: DateTime): TimeProgress => ({
    value: fraction(now.since(first), next.since(first)),
    note: `余 ${Math.floor(next.since(now) / (24 * 60 * microsPerMinute))}天`,
  });
  const minutesLeft = 24 * 60 - now.hour * 60 - now.minute;
  return {
    day: { value: dayProgress(now), note: `余 ${Math.floor(minutesLeft / 60)}时${minutesLeft % 60}分` },
    week: between(week, week.addDays(7)),
    month: between(DateTime.wall(year, month), DateTime.wall(year, month + 1)),
    year: between(DateTime.wall(year), DateTime.wall(year + 1)),
    life: { value: lifeProgress(life, now.date), note: `目标 ${life.targetAge} 岁` },
  };
}
