import { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { fraction, type ProgressKind, progressAt, stretchOf } from './progress_kinds.ts';

export interface CountedProgress {
  /** The share that is over, from 0 to 1. */
  readonly progress: number;
  readonly done: number;
  readonly total: number;
}

/** The length of a life in the small ring, whatever age the user hopes for. */
const yearsOfLife = 79;

interface SideDateInput {
  readonly now: DateTime;
  readonly weekStart: number;
  readonly kind: ProgressKind;
  readonly birthday: PickedDate | null;
}

/** How far a period has run with a day, for a `ProgressRing` beside its date. */
export function sideDateProgress(
  date: DateTime,
  { now, weekStart, kind, birthday }: SideDateInput,
): CountedProgress {
  const isToday = date.isSameDay(now);
  if (kind === 'life') return lifeWith(date, birthday);
  if (kind === 'day' && !isToday) {
    const done = date.isBefore(now) ? 24 : 0;
    return { progress: done / 24, done, total: 24 };
  }
  const progress = progressAt(kind, isToday ? now : date.date, weekStart);
  if (kind === 'day') return { progress, done: now.hour, total: 24 };
  const { first, next } = stretchOf(kind, date, weekStart);
  return { progress, done: date.daysSince(first) + 1, total: next.daysSince(first) };
}

function lifeWith(date: DateTime, birthday: PickedDate | null): CountedProgress {
  const birth = birthday && toSolarDate(birthday);
  if (!birth) return { progress: 0, done: 0, total: yearsOfLife };
  const isAhead = DateTime.wall(date.year, birth.month, birth.day).isAfter(date.date);
  return {
    progress: fraction(date.daysSince(birth), yearsOfLife * 365),
    done: Math.min(Math.max(date.year - birth.year - Number(isAhead), 0), yearsOfLife),
    total: yearsOfLife,
  };
}
