/*
 * Drives TrackerStatsState with the services of a test device, without drawing anything. The tests
 * write records through the record manager, attach the state and compare its figures, some of them
 * after choices as a user would make them. Records are dated back from a day in March 2024 while
 * the device's clock stands in January 2026, so a run of days among them is long over. The state
 * made before each test is for 跑步; a test of another tracker makes its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerStatsState } from './tracker_stats.ts';

const newest = DateTime.wall(2024, 3, 31, 8);

let device: TestDevice;
let services: Services;
let stats: TrackerStatsState;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2026, 1, 15, 9) });
  services = await startServices(device);
  stats = new TrackerStatsState({ services, name: '跑步' });
});
afterEach(() => device.dispose());

function record(daysBefore: number, value = '', unit = '', type = '', name = '跑步') {
  const time = recordTimeOf(newest.addDays(-daysBefore));
  const added = new TrackerRecord({ name, value, unit, type, ...time });
  return services.get(recordManagerKey).createRecord(added);
}

/**
 * With 100 places for so few buckets, each bucket has a place to itself and comes out once, as its
 * own lowest and highest.
 */
const sums = () => stats.trend.points(100, true).map(({ value }) => value);

test('what the user has chosen stays when records come in, and metres are not added to kilometres', async () => {
  await record(0, '5', '公里');
  // 46 days before 31 March is 14 February, so by month there are two buckets with one record
  // each.
  await record(46, '3', '公里');
  const leave = stats.attach(() => {});
  expect([stats.granularity, stats.effectiveMetric, stats.unitLabel]).toEqual(['week', 'value', '公里']);
  stats.chooseGranularity('month');
  stats.chooseMetric('count');
  expect(sums()).toEqual([1, 1]);

  await record(1, '3000', '米');
  expect([stats.granularity, stats.effectiveMetric, stats.numbers]).toEqual(['month', 'count', null]);
  expect(sums()).toEqual([1, 2]);

  // With two units and none chosen, the state counts records and has put the metric back to
  // 'value'. Choosing 米 therefore shows values at once, though the user had last asked for counts.
  stats.chooseUnit('米');
  expect([stats.effectiveMetric, stats.numberStats[0]?.sum, sums()]).toEqual(['value', 3000, [3000]]);
  // The page is hidden and shown again, as when the user has been on another tab.
  leave();
  stats.attach(() => {});
  expect([stats.granularity, stats.unit]).toEqual(['month', '米']);
});

test('weights have a mean for each week, in one unit whatever it is called; of blood pressure both numbers', async () => {
  const weights = [
    [0, '70', 'kg'],
    [1, '142', '斤'],
    [60, '73', '公斤'],
  ] as const;
  for (const [age, value, unit] of weights) await record(age, value, unit, '', '体重');
  stats = new TrackerStatsState({ services, name: '体重' });
  stats.attach(() => {});
  expect([stats.granularity, stats.unitLabel, stats.streak, stats.isStreakOver]).toEqual([
    'week',
    'kg',
    2,
    true,
  ]);
  // 142 斤 are 71 kg and fall in the same week as the 70, which gives 70.5. The empty weeks since
  // the 73 are left out because withEmpty is false.
  expect(stats.trend.points(100, false).map(({ value }) => value)).toEqual([73, 70.5]);

  await record(0, '138/85', '', '', '血压');
  await record(0, '130/81', '', '', '血压');
  stats = new TrackerStatsState({ services, name: '血压' });
  stats.attach(() => {});
  // Each number of the pair has its own mean: (138 + 130) / 2 = 134 and (85 + 81) / 2 = 83.
  expect(stats.trend.points(100, false)).toMatchObject([{ value: 134, others: [83] }]);
  expect(stats.numberStats.map(({ mean }) => mean)).toEqual([134, 83]);
});

test('a record without a readable date does not change how finely the others are drawn', async () => {
  await record(0, '5', '公里');
  await record(2, '3', '公里');
  await services.get(recordManagerKey).createRecord(new TrackerRecord({ name: '跑步', value: '4' }));
  stats.attach(() => {});
  expect(stats.granularity).toBe('day');
});

test('a range counts back from the newest record; a unit that it leaves out is chosen no longer', async () => {
  await record(0, '5', '公里', '晨跑');
  await record(29, '跑了', '', '夜跑');
  await record(30, '1', '英里');
  stats.attach(() => {});
  expect([stats.units, stats.categories]).toEqual([
    ['公里', '英里'],
    ['夜跑', '晨跑'],
  ]);
  // The record without a type counts as 未分类 here, although the categories above leave it out.
  expect(stats.share.map(({ name }) => name).sort()).toEqual(['夜跑', '晨跑', '未分类']);
  stats.chooseUnit('英里');
  // February has no 31st, so the range begins on 2 March.
  stats.chooseRange('oneMonth');
  expect([stats.filtered.length, stats.unit, stats.unitLabel]).toEqual([2, null, '公里']);

  const day = newest.addDays(-30).date;
  stats.chooseRange('custom', { start: day, end: day });
  expect([stats.filtered.length, stats.unitLabel]).toEqual([1, '英里']);
  // The one record of that day has no category, so nothing is left, and a trend without buckets
  // has length 0.
  stats.chooseCategory('晨跑');
  expect([stats.filtered, stats.trend.length, stats.share]).toEqual([[], 0, []]);
});
