import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { computeOverviewStats, type OverviewStats } from '../figures/overview_stats.ts';
import { dayStreak, recordSpanDays } from '../figures/record_days.ts';
import { typeName } from '../figures/type_name.ts';
import { fittingGranularity } from '../stats/stats_scope.ts';
import { compareValues, groupFacts, type NumericGroup, numericGroupsOf } from './numeric_groups.ts';
import { predictedNextRecordDate } from './predicted_next_record_date.ts';
import { describedRecordFacts, withoutDescription } from './record_facts.ts';
import type { TrackerAiSkill } from './tracker_ai_skill.ts';

const limits = { records: 20, intervals: 20, months: 6, types: 20, groups: 16 };
const mostBytes = 20_480;

export type AnalysisStatsPayload = ReturnType<typeof describeRecords>;

/** What the service is told of a tracker's records, the newest first: never more than it can take in. */
export function buildAnalysisStatsPayload(
  records: readonly [TrackerRecord, ...TrackerRecord[]],
  skill: TrackerAiSkill,
  today: DateTime,
): AnalysisStatsPayload {
  return fitAnalysisPayload(describeRecords(records, skill, today));
}

function describeRecords(
  records: readonly [TrackerRecord, ...TrackerRecord[]],
  skill: TrackerAiSkill,
  today: DateTime,
) {
  const stats = computeOverviewStats(records, today);
  const avgFrequencyDays = Number(stats.avgFrequency);
  const groups = numericGroupsOf(records);
  const onlyGroup = groups.length === 1 ? groups[0] : undefined;
  const hasNumeric = groups.length > 0;
  const types = countTypes(records);
  const [newest] = records;
  const lastDate = newest.time.formatDateKey();
  const lists = {
    recentRecords: records.slice(0, limits.records).map(describedRecordFacts),
    recentIntervals: intervalsOf(records.slice(0, limits.intervals + 1)),
    typeDistribution: types.slice(0, limits.types),
    numericGroups: groups.slice(0, limits.groups).map(groupFacts),
  };
  const counts = { records: records.length, types: types.length, groups: groups.length };
  return {
    schemaVersion: 3,
    analysisType: skill,
    summary: {
      firstDate: (records.at(-1) ?? newest).time.formatDateKey(),
      lastDate,
      spanDays: recordSpanDays(records),
      totalRecords: stats.count,
      recordDays: stats.recordDays,
      avgFrequencyDays,
      hasNumeric,
      unit: onlyGroup?.unit ?? '',
      isCheckIn: !hasNumeric,
      currentStreakDays: dayStreak(records, today),
      chartRecommendedGranularity: fittingGranularity(records) ?? 'day',
    },
    sampling: samplingOf(lists, counts),
    frequencyComparison: compareCounts(stats),
    recentRecords: lists.recentRecords,
    recentIntervals: lists.recentIntervals,
    monthlyTrend: monthsOf(records, today, onlyGroup),
    weekdayDistribution: countWeekdays(records),
    typeDistribution: lists.typeDistribution,
    numericAggregation: groups.length < 2 ? 'singleGroup' : 'byTypeAndUnit',
    numericGroupCount: groups.length,
    numericGroups: lists.numericGroups,
    ...(onlyGroup && { numericComparison: compareValues(onlyGroup, today) }),
    ...(skill === 'nextPredict' &&
      avgFrequencyDays > 0 && {
        predictionHint: {
          latestRecordDate: lastDate,
          avgIntervalDays: avgFrequencyDays,
          suggestedNextDate: predictedNextRecordDate(newest, avgFrequencyDays).formatDateKey(),
        },
      }),
  };
}

type Lists = Readonly<
  Record<'recentRecords' | 'recentIntervals' | 'typeDistribution' | 'numericGroups', readonly unknown[]>
>;

/** Tells the service how much of all there is it gets to see. */
function samplingOf(
  { recentRecords, recentIntervals, typeDistribution, numericGroups }: Lists,
  all: { readonly records: number; readonly types: number; readonly groups: number },
) {
  return {
    recentRecordLimit: limits.records,
    recentIntervalLimit: limits.intervals,
    monthlyBucketLimit: limits.months,
    recentRecordsIncluded: recentRecords.length,
    recentIntervalsIncluded: recentIntervals.length,
    allRecordsCount: all.records,
    allTypesCount: all.types,
    numericGroupLimit: limits.groups,
    recordsTruncated: recentRecords.length < all.records,
    typeDistributionIncluded: typeDistribution.length,
    typeDistributionTruncated: typeDistribution.length < all.types,
    numericGroupsIncluded: numericGroups.length,
    numericGroupsTruncated: numericGroups.length < all.groups,
  };
}

function compareCounts(stats: OverviewStats) {
  return {
    week: { current: stats.thisWeek, previous: stats.lastWeek },
    month: { current: stats.thisMonth, previous: stats.lastMonth },
    year: { current: stats.thisYear, previous: stats.lastYear },
  };
}

function intervalsOf(records: readonly TrackerRecord[]) {
  return records.slice(1).map((older, index) => {
    const newer = records[index] ?? older;
    return {
      fromDate: older.time.formatDateKey(),
      toDate: newer.time.formatDateKey(),
      intervalDays: newer.epochDay - older.epochDay,
    };
  });
}

/** The last months, this one included. They have values where all of these are of one kind. */
function monthsOf(records: readonly TrackerRecord[], today: DateTime, group: NumericGroup | undefined) {
  return Array.from({ length: limits.months }, (_, index) => {
    const first = today.with({ month: today.month - (limits.months - 1 - index), day: 1 });
    const isWithin = ({ year, month }: TrackerRecord) => year === first.year && month === first.month;
    const ofMonth = records.filter(isWithin);
    const { totalValue } = computeOverviewStats(
      (group?.entries ?? []).map(({ record }) => record).filter(isWithin),
      today,
    );
    return {
      month: first.formatDateKey().slice(0, -3),
      count: ofMonth.length,
      ...(group && { value: totalValue }),
    };
  });
}

function countWeekdays(records: readonly TrackerRecord[]) {
  const counts = [0, 0, 0, 0, 0, 0, 0];
  for (const { time } of records) counts[time.weekday - 1] = (counts[time.weekday - 1] ?? 0) + 1;
  return counts.map((count, index) => ({ weekday: weekdayLabel(index + 1, '周'), count }));
}

/** Numbers of records by their category, the most frequent first. */
function countTypes(records: readonly TrackerRecord[]) {
  const counts = new Map<string, number>();
  for (const record of records) {
    const type = typeName(record);
    counts.set(type, (counts.get(type) ?? 0) + 1);
  }
  return [...counts].map(([type, count]) => ({ type, count })).sort((a, b) => b.count - a.count);
}

/**
 * Makes a payload small enough for the service. It leaves out details first, then what is oldest, rarest or smallest.
 */
function fitAnalysisPayload(payload: AnalysisStatsPayload): AnalysisStatsPayload {
  if (!isTooLarge(payload)) return payload;
  const { numericComparison: _, ...rest } = payload;
  let fitted: AnalysisStatsPayload = {
    ...rest,
    summary: { ...payload.summary, unit: '' },
    recentRecords: payload.recentRecords.map(withoutDescription),
  };
  const { allRecordsCount: records, allTypesCount: types } = payload.sampling;
  const counts = { records, types, groups: payload.numericGroupCount };
  for (const list of ['recentRecords', 'recentIntervals', 'typeDistribution', 'numericGroups'] as const) {
    while (fitted[list].length > 0 && isTooLarge(fitted)) {
      const shorter = { ...fitted, [list]: fitted[list].slice(0, -1) };
      fitted = { ...shorter, sampling: samplingOf(shorter, counts) };
    }
  }
  return fitted;
}

/** Whether the payload is too large, as the service measures it. */
function isTooLarge(payload: AnalysisStatsPayload): boolean {
  const text = JSON.stringify(payload, null, 2).replace(/[<>&\u2028\u2029]/g, '\\u0000');
  return new TextEncoder().encode(text).length > mostBytes;
}
