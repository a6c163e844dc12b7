/*
 * Checks how typed values become numbers, how these are counted and summed by period, and how
 * days, gaps and streaks are told. Records are mostly built by `recordsOf` from ages in days
 * before the fixed `today`, so the real clock plays no part. The overview cases run through
 * `computeOverviewStats`, which uses the same number and day helpers, so a fault in a helper can
 * also show up there.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { computeOverviewStats } from './overview_stats.ts';
import { dayStreak, gapLabel, relativeDayLabel } from './record_days.ts';
import { plainValue, recordNumber } from './record_number.ts';

const today = DateTime.wall(2026, 1, 15);

/** Records by how many days ago they were made, the newest first. */
function recordsOf(...entries: readonly (readonly [age: number, value?: string, unit?: string])[]) {
  // An age of -1 is tomorrow. Nothing is sorted here: `dayStreak` stops at the first gap, so
  // entries must come with the smallest age first.
  return entries.map(
    ([age, value = '', unit = '']) =>
      new TrackerRecord({ name: '跑步', value, unit, ...recordTimeOf(today.addDays(-age)) }),
  );
}

test('a value is a number only when all of it is one', () => {
  const values = [' 5 ', '-0.5', '1,280.50', '12kg', '', '0x10', '1,5'];
  const numbers = values.map(value => recordNumber({ value }));
  expect(numbers).toEqual([5, -0.5, 1280.5, 12, null, null, null]);
});

// 140斤 is halved to 70 kg, while 5公里 has no size in kg and stays as typed. 1200元 keeps its 元
// because the record has no unit that would preserve it. 138/85 is no single number, yet each side
// is normalised by itself.
test.each([
  ['1,280.50', '元', 1280.5, '1280.5'],
  ['¥1,280', '元', 1280, '1280'],
  ['140斤', 'kg', 70, '70'],
  ['45分', '分钟', 45, '45'],
  ['5公里', 'kg', null, '5公里'],
  ['1200元', '', 1200, '1200元'],
  ['1e3', '元', 1000, '1e3'],
  ['１３８／８５', '', null, '138/85'],
  ['很好', '', null, '很好'],
])('%s in a unit “%s” counts as %s and is stored as %s', (value, unit, number, stored) => {
  expect([recordNumber({ value, unit }), plainValue({ value, unit })]).toEqual([number, stored]);
});

test('counts and sums of the last days, of this month and year, and of those before', () => {
  // Ages 0 and 6 fall in the last seven days, 7 and 13 in the seven before. From -1 to 400 there
  // are 401 days, and 401 / 8 gives 50.1.
  const ages = [-1, 0, 6, 7, 13, 14, 20, 400];
  const stats = computeOverviewStats(recordsOf(...ages.map(age => [age, '1.25', ' km '] as const)), today);
  expect(stats).toMatchObject({ count: 8, recordDays: 8, avgFrequency: '50.1', totalValue: '10.0' });
  expect(stats).toMatchObject({ unit: 'km', canShowNumericStats: true, hasMixedUnits: false });
  expect(stats).toMatchObject({ thisWeek: 2, lastWeek: 2, thisWeekValue: '2.5', lastWeekValue: '2.5' });
  // 15 January is a Thursday. Days to come count in no week.
  const sinceMonday = computeOverviewStats(recordsOf([-1], [3], [4], [10], [11]), today, 1);
  // With Monday first, four days of the week have begun: age 3 is in it, 4 to 10 are last week,
  // and 11 is in neither.
  expect(sinceMonday).toMatchObject({ thisWeek: 1, lastWeek: 2 });
  const sinceSunday = computeOverviewStats(recordsOf([4], [5], [11], [12]), today, 7);
  expect(sinceSunday).toMatchObject({ thisWeek: 1, lastWeek: 2 });
  // In January, the month before is that of the year before.
  expect(stats).toMatchObject({ thisMonth: 6, lastMonth: 1, thisYear: 6, lastYear: 1 });

  // Without a date it still adds to `count`, but not to the days or the span: 9 days over 2 gives
  // 4.5.
  const damaged = new TrackerRecord({ name: '跑步' });
  const withDamaged = computeOverviewStats([...recordsOf([0], [9]), damaged], today);
  expect(withDamaged).toMatchObject({ count: 3, recordDays: 2, avgFrequency: '4.5' });
});

// Pairs become means for each side: (138 + 130) / 2 and (85 + 81) / 2 give 134/83. They stay pairs
// unless more than half of the values are single, so two of four keep the lower place as –, while
// two of three runs drop the 32 and sum to 12.
test.each([
  { title: 'none', records: [], expected: { count: 0, avgFrequency: '0.0', totalValue: '0.0' } },
  { title: 'a single one', records: [[0, '5']], expected: { avgFrequency: '1.0', totalValue: '5.0' } },
  {
    title: 'kg and km',
    records: [
      [0, '5', 'km'],
      [0, '70', 'kg'],
      [0, '3', 'km'],
    ],
    expected: { recordDays: 1, hasMixedUnits: true, unit: '', totalValue: '0.0', thisWeekValue: '0.0' },
  },
  {
    title: 'a distance in two spellings',
    records: [
      [0, '5', 'km'],
      [0, '3', '公里'],
    ],
    expected: { unit: 'km', totalValue: '8.0' },
  },
  {
    title: 'blood pressure',
    records: [
      [0, '138/85'],
      [1, '130/81'],
      [400, '120/80'],
    ],
    expected: { areStates: true, thisWeekValue: '134/83', lastMonthValue: '–' },
  },
  {
    title: 'blood pressure, of late only the upper',
    records: [
      [0, '138'],
      [1, '130'],
      [20, '120/80'],
      [21, '120/80'],
    ],
    expected: { areStates: true, thisWeekValue: '134/–' },
  },
  {
    title: 'runs, one with its minutes',
    records: [
      [0, '5/32', 'km'],
      [1, '3', 'km'],
      [2, '4', 'km'],
    ],
    expected: { areStates: false, thisWeekValue: '12.0' },
  },
  {
    title: 'what adds up to nothing',
    records: [
      [0, '0.3'],
      [0, '-0.1'],
      [0, '-0.2'],
    ],
    expected: { totalValue: '0.0' },
  },
] as const)('the overview of $title', ({ records, expected }) => {
  expect(computeOverviewStats(recordsOf(...records), today)).toMatchObject(expected);
});

test('days are those of the calendar, also around the night in which the clocks change', () => {
  // Where summer time begins on 29 March, only about 23 hours lie between Saturday 23:59 and the
  // start of Monday, yet that must read as two days.
  const dayAfter = DateTime.wall(2026, 3, 30);
  const [saturday, sunday] = [28, 29].map(
    day => new TrackerRecord({ year: 2026, month: 3, day, hour: 23, minute: 59 }),
  );
  expect([saturday, sunday].map(record => record && relativeDayLabel(record, dayAfter))).toEqual([
    '2天前',
    '昨天',
  ]);
  const labels = recordsOf([-1], [0]).map(record => relativeDayLabel(record, today));
  expect(labels).toEqual(['1天后', '今天']);
});

test('gaps are told in days, then roughly', () => {
  // 350 days round to 12 months, which must carry over into a year; 710 leaves 345, which does the
  // same and gives two years.
  const gaps = [0, 1, 29, 30, 45, 350, 365, 400, 710];
  const labels = ['同天', '1天', '29天', '约1个月', '约2个月', '约1年', '约1年', '约1年1个月', '约2年'];
  expect(gaps.map(gapLabel)).toEqual(labels);
});

// A second record on one day neither adds to the run nor ends it. With ages -1 and 1 the run would
// have to start today, which is empty, so it is 0.
test.each([
  { ages: [], streak: 0 },
  { ages: [0, 0, 1, 3], streak: 2 },
  { ages: [3, 4, 5], streak: 3 },
  { ages: [-1, 0, 1], streak: 2 },
  { ages: [-1, 1], streak: 0 },
])('the streak of records $ages days old is $streak', ({ ages, streak }) => {
  expect(dayStreak(recordsOf(...ages.map(age => [age] as const)), today)).toBe(streak);
});
