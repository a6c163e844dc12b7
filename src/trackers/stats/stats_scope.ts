import { DateTime } from '../../base/time/date_time.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordSpanDays } from '../figures/record_days.ts';
import type { TrendUnit } from './trend.ts';

/** What a point of the chart stands for. 全部 draws the same as 按日. */
export type StatsGranularity = TrendUnit | 'all';
export type StatsRangePreset = 'all' | 'year' | 'halfYear' | 'threeMonths' | 'oneMonth' | 'custom';

/** A range of whole days, both included. */
export interface StatsRange {
  readonly start: DateTime;
  readonly end: DateTime;
}

const monthsBack = { year: 12, halfYear: 6, threeMonths: 3, oneMonth: 1 } as const;

/**
 * The days of a range. They are counted back from the newest record, so that they also fit what was tracked long ago.
 * Null: all days.
 */
export function rangeOfPreset(
  preset: StatsRangePreset,
  newest: TrackerRecord | undefined,
  customRange: StatsRange | null,
): StatsRange | null {
  if (preset === 'all' || !newest) return null;
  if (preset === 'custom') return customRange;
  const { year, month, day } = newest;
  return {
    start: DateTime.wall(year, month - monthsBack[preset], day),
    end: DateTime.wall(year, month, day),
  };
}

/** The records within a range. The same list when there is no range. */
export function recordsInRange(
  records: readonly TrackerRecord[],
  range: StatsRange | null,
): readonly TrackerRecord[] {
  if (!range) return records;
  const [start, end] = [range.start.epochDay, range.end.epochDay];
  return records.filter(({ epochDay }) => epochDay >= start && epochDay <= end);
}

/** The granularity that shows these records neither as a blot nor as a handful of points. Null for a single one. */
export function fittingGranularity(records: readonly TrackerRecord[]): StatsGranularity | null {
  const dated = records.filter(({ hasDay }) => hasDay);
  if (dated.length < 2) return null;
  const days = recordSpanDays(dated);
  if (days > 365) return 'month';
  return days > 45 ? 'week' : 'day';
}
