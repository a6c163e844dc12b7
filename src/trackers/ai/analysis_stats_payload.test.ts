import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { buildAnalysisStatsPayload } from './analysis_stats_payload.ts';
import type { TrackerAiSkill } from './tracker_ai_skill.ts';

const today = DateTime.wall(2026, 2, 15);

interface Entry extends Partial<Pick<TrackerRecord, 'type' | 'value' | 'unit' | 'desc'>> {
  /** How many days ago the record was made. */
  readonly age: number;
}

/** The payload for these records, the newest first. */
function payloadOf([first, ...others]: readonly [Entry, ...Entry[]], skill: TrackerAiSkill = 'summarize') {
  const recordOf = ({ age, ...fields }: Entry) =>
    new TrackerRecord({ ...fields, ...recordTimeOf(today.addDays(-age).with({ hour: 8, minute: 5 })) });
  return buildAnalysisStatsPayload([recordOf(first), ...others.map(recordOf)], skill, today);
}

const every = (count: number, entry: (index: number) => Entry): [Entry, ...Entry[]] => [
  entry(0),
  ...Array.from({ length: count - 1 }, (_, index) => entry(index + 1)),
];

test('values of one kind are added up and compared', () => {
  const payload = payloadOf(
    [
      { age: 0, value: ' 3 ', unit: ' km ', type: '晨跑', desc: '雨' },
      { age: 0, value: '3', unit: 'km', type: '晨跑', desc: '好'.repeat(161) },
      { age: 20, value: '5', unit: 'km', type: '晨跑' },
    ],
    'nextPredict',
  );
  const newest = { date: '2026-02-15', time: '08:05', type: '晨跑', value: 3, unit: 'km' };
  const oldest = { ...newest, date: '2026-01-26', value: 5 };
  const summary = {
    ...{ type: '晨跑', unit: 'km', scope: 'allRecordsInGroup', count: 3 },
    ...{ minValue: 3, maxValue: 5, avgValue: 11 / 3, latestValue: 3 },
    ...{ minRecord: newest, maxRecord: oldest, latestRecord: newest },
  };
  expect(payload).toEqual({
    schemaVersion: 3,
    analysisType: 'nextPredict',
    summary: {
      ...{ firstDate: '2026-01-26', lastDate: '2026-02-15', spanDays: 20, totalRecords: 3, recordDays: 2 },
      ...{ avgFrequencyDays: 10, hasNumeric: true, unit: 'km', isCheckIn: false, currentStreakDays: 1 },
      chartRecommendedGranularity: 'day',
    },
    sampling: {
      ...{ recentRecordLimit: 20, recentIntervalLimit: 20, monthlyBucketLimit: 6 },
      ...{ recentRecordsIncluded: 3, recentIntervalsIncluded: 2, allRecordsCount: 3, allTypesCount: 1 },
      ...{ numericGroupLimit: 16, recordsTruncated: false },
      ...{ typeDistributionIncluded: 1, typeDistributionTruncated: false },
      ...{ numericGroupsIncluded: 1, numericGroupsTruncated: false },
    },
    frequencyComparison: {
      week: { current: 2, previous: 0 },
      month: { current: 2, previous: 1 },
      year: { current: 3, previous: 0 },
    },
    recentRecords: [
      { ...newest, desc: '雨' },
      { ...newest, desc: '好'.repeat(160), descTruncated: true },
      oldest,
    ],
    recentIntervals: [
      { fromDate: '2026-02-15', toDate: '2026-02-15', intervalDays: 0 },
      { fromDate: '2026-01-26', toDate: '2026-02-15', intervalDays: 20 },
    ],
    monthlyTrend: [
      ...['2025-09', '2025-10', '2025-11', '2025-12'].map(month => ({ month, count: 0, value: '0.0' })),
      { month: '2026-01', count: 1, value: '5.0' },
      { month: '2026-02', count: 2, value: '6.0' },
    ],
    weekdayDistribution: ['周一', '周二', '周三', '周四', '周五', '周六', '周日'].map(weekday => {
      return { weekday, count: { 周一: 1, 周日: 2 }[weekday] ?? 0 };
    }),
    typeDistribution: [{ type: '晨跑', count: 3 }],
    numericAggregation: 'singleGroup',
    numericGroupCount: 1,
    numericGroups: [summary],
    numericComparison: {
      week: { current: '6.0', previous: '0.0' },
      month: { current: '6.0', previous: '5.0' },
      year: { current: '11.0', previous: '0.0' },
      totalValue: 11,
      summary,
    },
    predictionHint: { latestRecordDate: '2026-02-15', avgIntervalDays: 10, suggestedNextDate: '2026-02-25' },
  });
});

test.each([
  {
    title: 'records without values',
    entries: [{ age: 0 }, { age: 46, value: '很好' }],
    expected: {
      summary: { isCheckIn: true, hasNumeric: false, unit: '', chartRecommendedGranularity: 'week' },
      typeDistribution: [{ type: '未分类', count: 2 }],
      ...{ numericAggregation: 'singleGroup', numericGroupCount: 0, numericGroups: [] },
    },
  },
  {
    title: 'kilometres and metres',
    entries: [
      { age: 0, value: '800', unit: 'm' },
      { age: 1, value: '3', unit: 'km' },
      { age: 2, value: '5', unit: 'km' },
    ],
    expected: {
      summary: { unit: '' },
      ...{ numericAggregation: 'byTypeAndUnit', numericGroupCount: 2 },
      numericGroups: [{ unit: 'km', type: '未分类', latestRecord: { date: '2026-02-14' } }, { unit: 'm' }],
    },
  },
] as const)('$title are only counted', ({ entries, expected }) => {
  const payload = payloadOf(entries);
  expect(payload).toMatchObject(expected);
  expect(payload).not.toHaveProperty('numericComparison');
  expect(payload.monthlyTrend.at(-1)).not.toHaveProperty('value');
});

test('thousands of long records become as much as the service takes in', () => {
  const short = payloadOf(every(5000, age => ({ age, value: '1', type: `${age % 30}` })));
  expect(short.sampling).toMatchObject({
    ...{ recentRecordsIncluded: 20, allRecordsCount: 5000, recordsTruncated: true },
    ...{ typeDistributionIncluded: 20, allTypesCount: 30, typeDistributionTruncated: true },
    ...{ numericGroupsIncluded: 16, numericGroupsTruncated: true },
  });

  const described = payloadOf(every(30, age => ({ age, value: '1', unit: '<', desc: '<'.repeat(160) })));
  expect(described).not.toHaveProperty('numericComparison');
  expect(described.summary.unit).toBe('');
  expect(described.recentRecords).toHaveLength(20);
  expect(described.recentRecords[0]).toMatchObject({ value: 1, descTruncated: true });
  expect(described.recentRecords[0]).not.toHaveProperty('desc');

  const { sampling, ...long } = payloadOf(every(5, age => ({ age, type: `${age}`.repeat(2600) })));
  expect(long.recentRecords).toHaveLength(1);
  expect(long.typeDistribution).toHaveLength(5);
  expect(sampling).toMatchObject({ recentRecordsIncluded: 1, recordsTruncated: true });
});
