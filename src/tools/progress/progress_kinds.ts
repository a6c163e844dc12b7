import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import { toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import type { LifeSettings } from './life_settings.ts';

export const progressKinds = ['day', 'week', 'month', 'year', 'life'] as const;
export type ProgressKind = (typeof progressKinds)[number];

export const progressLabels: Readonly<Record<ProgressKind, string>> = {
  day: '今日',
  week: '本周',
  month: '本月',
  year: '本年',
  life: '人生',
};

interface Stretch {
  readonly first: DateTime;
  readonly next: DateTime;
}

/** The day, week, month or year around a moment. */
export function stretchOf(kind: Exclude<ProgressKind, 'life'>, at: DateTime, weekStart: number): Stretch {
  const { date, year, month } = at;
  switch (kind) {
    case 'day':
      return { first: date, next: date.addDays(1) };
    case 'week': {
      const first = firstDayOfWeek(date, weekStart);
      return { first, next: first.addDays(7) };
    }
    case 'month':
      return { first: DateTime.wall(year, month), next: DateTime.wall(year, month + 1) };
    case 'year':
      return { first: DateTime.wall(year), next: DateTime.wall(year + 1) };
  }
}

/** How much of a period is over, from 0 to 1: the same wherever it is shown. */
export function progressAt(kind: Exclude<ProgressKind, 'life'>, at: DateTime, weekStart: number): number {
  const { first, next } = stretchOf(kind, at, weekStart);
  return at.since(first) / next.since(first);
}

/** The progress in whole percents, rounded down: what is not over never reads 100 %. */
export function percentText(progress: number): string {
  return `${Math.floor(progress * 100)}%`;
}

/** The kind that the user wants to see first, from the setting `dateCardPriorityProgress`. */
export function featuredKindOf(name: string): ProgressKind {
  return progressKinds.find(kind => kind === name) ?? 'year';
}

/** How much is over of the life that the user hopes for. Null without a birthday. */
export function lifeProgress({ birthday, targetAge }: LifeSettings, date: DateTime): number | null {
  const birth = birthday && toSolarDate(birthday);
  return birth && fraction(date.daysSince(birth), targetAge * 365);
}

export function fraction(done: number, total: number): number {
  return Math.min(Math.max(done / total, 0), 1);
}
