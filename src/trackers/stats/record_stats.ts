import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordAge, relativeDayLabel } from '../figures/record_days.ts';

export interface NumberStats {
  readonly sum: number;
  readonly mean: number;
  readonly max: number;
  readonly min: number;
  readonly latest: number;
}

/**
 * The numbers of some records, in their order; null for a record without a number. Null in place of the list: records
 * are counted.
 */
export type RecordValues = readonly (number | null)[] | null;

/** Sums up the values of records, the newest first. Null when there are no numbers among them. */
export function computeNumberStats(values: readonly (number | null)[]): NumberStats | null {
  const numbers = values.filter(value => value !== null);
  const [latest] = numbers;
  if (latest === undefined) return null;
  const sum = numbers.reduce((total, number) => total + number, 0);
  return {
    sum,
    mean: sum / numbers.length,
    max: numbers.reduce((most, number) => Math.max(most, number)),
    min: numbers.reduce((least, number) => Math.min(least, number)),
    latest,
  };
}

/** Tells how long ago a record was made: 59 分钟前, 23 小时前; from a whole day on by the days of the calendar, 2 天前. */
export function lastTrackedLabel(newest: TrackerRecord, now: DateTime): string {
  const minutes = Math.floor(now.asWall().since(newest.time) / microsPerMinute);
  if (minutes < 0) return relativeDayLabel(newest, now);
  if (minutes < 60) return `${minutes} 分钟前`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours} 小时前` : `${recordAge(newest, now)} 天前`;
}

export interface TimeDistribution {
  /** How many records there are on Mondays to Sundays. */
  readonly weekdayCounts: readonly number[];
  /** How many records there are on the first to the 31st of all months. */
  readonly dayCounts: readonly number[];
}

export function computeTimeDistribution(records: readonly TrackerRecord[]): TimeDistribution {
  const weekdayCounts = new Array<number>(7).fill(0);
  const dayCounts = new Array<number>(31).fill(0);
  for (const { hasDay, epochDay, day } of records) {
    if (!hasDay || day > 31) continue;
    const weekday = (((epochDay + 3) % 7) + 7) % 7;
    weekdayCounts[weekday] = (weekdayCounts[weekday] ?? 0) + 1;
    dayCounts[day - 1] = (dayCounts[day - 1] ?? 0) + 1;
  }
  return { weekdayCounts, dayCounts };
}
