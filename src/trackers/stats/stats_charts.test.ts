/*
 * Checks the calculations behind the statistics page without rendering anything: trend buckets,
 * axis labels, number formats, category shares and record ages. Records are built from dates or
 * from type names, and numbers are passed in separately, matched to the records by place. Many
 * cases sit right at a limit, such as a leap day, the days before 1970 or the step from minutes to
 * hours.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { computeCategoryShare, shareColor } from './category_share.ts';
import { computeTimeDistribution, lastTrackedLabel } from './record_stats.ts';
import { formatValueFigure } from './stat_figures.ts';
import { Trend, type TrendUnit } from './trend.ts';
import {
  bottomLabelLayout,
  bucketAxisLabel,
  bucketTooltipLabel,
  formatAxisNumber,
  valueRange,
} from './trend_axes.ts';

/**
 * Text that does not parse falls back to `newYear`. That constant is declared further down, which
 * works because the calls happen inside tests, after the module has been evaluated.
 */
function recordsOn(...dates: readonly string[]) {
  return dates.map(date => new TrackerRecord({ ...recordTimeOf(DateTime.parse(date) ?? newYear) }));
}

const newYear = DateTime.wall(2024, 1, 1);

// The columns are unit, record dates, expected bucket starts, axis label and tooltip label.
// Buckets between the records count too: 2024-02-29 and January 2024 are expected although no
// record falls there. The year case crosses 1970, where day numbers turn negative.
test.each<[TrendUnit, string[], string[], string, string]>([
  ['day', ['2024-02-28', '2024-03-01'], ['2024-02-28', '2024-02-29', '2024-03-01'], '2/28', '2024-02-28'],
  // These are a Sunday and the Monday after it.
  ['week', ['2024-03-03', '2024-03-04'], ['2024-02-26', '2024-03-04'], '2/26', '自 2024-02-26 起'],
  ['month', ['2023-12-31', '2024-02-01'], ['2023-12-01', '2024-01-01', '2024-02-01'], '2023/12', '2023-12'],
  ['year', ['1969-12-31', '1971-01-01'], ['1969-01-01', '1970-01-01', '1971-01-01'], '1969', '1969'],
])('by %s, from the first to the last', (unit, dates, starts, axisLabel, tooltip) => {
  const trend = new Trend(recordsOn(...dates), null, unit);
  const buckets = trend.points(100, true);
  expect(buckets.map(({ index }) => trend.startOf(index).formatDateKey())).toEqual(starts);
  expect([bucketAxisLabel(trend.startOf(0), unit), bucketTooltipLabel(trend.startOf(0), unit)]).toEqual([
    axisLabel,
    tooltip,
  ]);
});

test('a hundred years of days take no more points than there is room for, and none of the peaks is lost', () => {
  const records = recordsOn('1900-01-01', '2025-12-30', '2025-12-31', '2026-01-01');
  // The numbers match the four records by place, and the null belongs to the last one, so it gives
  // no point. With some 46,000 days in 300 bars, one bar covers about 153 days. The last three
  // records therefore share a bar, which must show 90 and not the sum 83.
  const trend = new Trend(records, { values: [[2, -7, 90, null]], areStates: false }, 'day');
  expect(trend.length).toBeGreaterThan(46_000);
  expect(trend.points(300, true).length).toBeLessThanOrEqual(600);
  expect(trend.points(300, false).map(({ value }) => value)).toEqual([2, -7, 90]);
  const bars = trend.bars(300).map(({ value }) => value);
  expect([bars.length, bars[0], bars.at(-1)]).toEqual([300, 2, 90]);
});

test('the lower axis names the first and the last, and as many between as there is room for', () => {
  const places = (count: number, width: number) => bottomLabelLayout(count, width, 'day').labelled;
  expect([places(0, 360), places(1, 360), places(3, 360)]).toEqual([[], [0], [0, 1, 2]]);
  expect(bottomLabelLayout(365, 360, 'day')).toMatchObject({ isRotated: true, height: 60 });
  expect([places(365, 360).length, places(365, 360)[0], places(365, 360).at(-1)]).toEqual([11, 0, 364]);
  // With no width at all the first and last labels still remain.
  expect(places(365, 0)).toEqual([0, 364]);
});

test('figures and the scale beside them', () => {
  // The limit of 100 is tested before rounding: 99.96 keeps its decimal and reads 100.0, while
  // 100.04 loses it.
  expect([2.25, 99.96, 100.04, -0.04].map(formatValueFigure)).toEqual(['2.3', '100.0', '100', '0.0']);
  expect([12, 1500, -2_500_000].map(formatAxisNumber)).toEqual(['12.0', '1.5k', '-2.5M']);
  expect([[0], [5, 10], [-10, -5]].map(values => valueRange(values))).toEqual([
    { min: 0, max: 1 },
    { min: 0, max: 12 },
    { min: -10, max: 2 },
  ]);
  // With the flag set, the scale need not reach down to 0: 70 alone gives 69 to 71. It does not go
  // below 0 for values from 0 to 5 either.
  expect([[70], [70, 75], [0, 5]].map(values => valueRange(values, true))).toEqual([
    { min: 69, max: 71 },
    { min: 69, max: 76 },
    { min: 0, max: 6 },
  ]);
});

test('of many categories the smallest share one slice', () => {
  // The ten categories have 10, 9 and so on down to 1 records, 55 in total. The eight largest
  // stay, and the last two join as 2 + 1 = 3, which is 5.5% of 55.
  const records = Array.from({ length: 10 }, (_, place) => new Array(10 - place).fill(`类别${place}`))
    .flat()
    .map(type => new TrackerRecord({ type }));
  const share = computeCategoryShare(records, null);
  expect([share.length, share[0]?.percent, share.at(-1)]).toEqual([
    9,
    '18.2%',
    { name: '其他', value: 3, percent: '5.5%' },
  ]);
  // Now the largest category itself is called 其他, so the joined slice has to take the name 其余.
  const named = records.map(({ type }) => new TrackerRecord({ type: type === '类别0' ? '其他' : type }));
  const [largest, ...others] = computeCategoryShare(named, null);
  expect([largest, others.at(-1)]).toMatchObject([
    { name: '其他', value: 10 },
    { name: '其余', value: 3 },
  ]);

  // The fifth slice lies half round the colour wheel from red, the tenth all round it.
  expect([0, 5, 10].map(slice => shareColor(0xffff0000, slice))).toEqual([
    0xffec1313, 0xff13ecec, 0xffec1313,
  ]);
});

test('what lies below 0 takes nothing from the others', () => {
  const records = ['工资', '房租', '奖金'].map(type => new TrackerRecord({ type }));
  // The total is 6 + 2 = 8, giving 75% and 25%. The -9 is sorted last and gets 0.0%.
  const share = computeCategoryShare(records, [6, -9, 2]);
  expect(share.map(({ percent }) => percent)).toEqual(['75.0%', '25.0%', '0.0%']);
});

test('when records fall, and how long ago the last one was', () => {
  const { weekdayCounts, dayCounts } = computeTimeDistribution(
    recordsOn('1969-12-31', '2024-01-31', '2024-02-04'),
  );
  // Counting starts on Monday, so place 2 holds the two Wednesdays and place 6 the Sunday. The
  // Wednesday in 1969 has day number -1, which checks that the remainder is not negative.
  expect(weekdayCounts).toEqual([0, 0, 2, 0, 0, 0, 1]);
  expect([dayCounts[3], dayCounts[30]]).toEqual([1, 2]);

  const now = DateTime.wall(2024, 3, 5, 12);
  // The times step over each limit: 59 and 60 minutes, then one minute short of 24 hours and
  // exactly 24. At 37 hours the label says 2 days, because calendar days are counted. The last two
  // lie in the future and are named by their day.
  const ages = [
    '03-05T11:01',
    '03-05T11:00',
    '03-04T12:01',
    '03-04T12:00',
    '03-03T23:00',
    '03-05T13:00',
    '03-06T01:00',
  ];
  const labels = recordsOn(...ages.map(age => `2024-${age}`)).map(record => lastTrackedLabel(record, now));
  expect(labels).toEqual(['59 分钟前', '1 小时前', '23 小时前', '1 天前', '2 天前', '今天', '1天后']);
});
