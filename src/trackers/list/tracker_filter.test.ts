/*
 * Checks which trackers the filter lets through and how it describes itself, on real stores but
 * without the app's services. The tests change the stores and never tell the filter, which must
 * notice by the revisions it listens to, drop its cached lists and adapt its choice. The choice
 * itself is made through the filter's own methods, and results are read from its getters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { openTrackers, type TestTrackers } from '../data/fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerFilter } from './tracker_filter.ts';

let device: TestDevice;
let stores: TestTrackers;
let filter: TrackerFilter;

beforeEach(async () => {
  device = await createTestDevice();
  stores = await openTrackers(device);
  // The notifier for new days is made here and never fires, so the filter hears only from the
  // stores.
  filter = new TrackerFilter({ ...stores, clock: device.clock, days: new ChangeNotifier() });
});
afterEach(() => device.dispose());

/**
 * A negative `daysAgo` gives a record in the future.
 */
function record(name: string, daysAgo = 0, fields: Partial<TrackerRecord> = {}) {
  const time = recordTimeOf(device.clock.now.addDays(-daysAgo));
  return stores.trackers.createRecord(new TrackerRecord({ name, ...time, ...fields }));
}

// Each row holds the ages of the records in days and whether 今日 and 近7天 list the tracker. The 7
// days include today, so an age of 6 counts and 7 does not. Records of the future do not count,
// but they must not hide one of today either.
test.each([
  ['now', [0], true, true],
  ['six days ago', [6], false, true],
  ['seven days ago', [7], false, false],
  ['tomorrow', [-1], false, false],
  ['next week and now', [-7, 0], true, true],
])('a tracker recorded %s: today or in the last 7 days', async (_, days, isToday, isLast7Days) => {
  for (const daysAgo of days) await record('跑步', daysAgo);
  filter.select({ timeFilter: 'today' });
  expect(filter.visibleItemNames.length).toBe(Number(isToday));
  filter.select({ timeFilter: 'last7Days' });
  expect(filter.visibleItemNames.length).toBe(Number(isLast7Days));
  // A search checks the time on a path of its own, record by record, and has to agree with the
  // plain list. A match by name does not excuse a tracker without a record in the period.
  filter.setSearchText('跑');
  expect(filter.visibleItemNames.length).toBe(Number(isLast7Days));
});

test('tags are chosen one for another or together, and go with another choice', async () => {
  const { trackers } = stores;
  for (const name of ['甲', '乙', '丙', '丁']) {
    await record(name);
    await trackers.setCategoryTag(name, `${name}类`);
  }
  filter.toggleTag('甲类');
  // While only one tag can be chosen, this takes the place of 甲类.
  filter.toggleTag('乙类');
  expect(filter.describe()).toBe('全部 · 标签:乙类');
  filter.toggleMultiTag();
  for (const tag of ['甲类', '丙类', '丁类']) filter.toggleTag(tag);
  filter.setSearchText(' 甲 ');
  // Tags keep the order in which they were chosen: 乙, 甲, 丙, 丁. Two are named and the rest only
  // counted. The spaces around the keyword are trimmed.
  expect(filter.describe()).toBe('全部 · 标签:乙类 或 甲类 等4个 · 包含任一 · 关键字:"甲"');
  expect(filter.visibleItemNames).toEqual(['甲']);
  // Leaving the choice of several keeps the first chosen tag.
  filter.toggleMultiTag();
  expect([...filter.selectedTags.keys()]).toEqual(['乙类']);
  // Another scope drops the tags but not the search. Clearing the refinements afterwards ends the
  // search and leaves the star scope active.
  filter.select({ starOnly: true });
  expect([filter.describe(), filter.isNarrowing]).toEqual(['星标 · 关键字:"甲"', true]);
  filter.clearRefinements();
  expect([filter.describe(), filter.hasRefinements, filter.hasActiveFilter]).toEqual(['星标', false, true]);
});

test('the choice follows its group and its tags when they are renamed or deleted', async () => {
  const { trackers, groups } = stores;
  await record('跑步');
  await trackers.setCategoryTag('跑步', '健康');
  await record('体检');
  await trackers.setCategoryTag('体检', '健康');
  // Whoever has proved nothing must not learn the tag of a locked tracker.
  await trackers.changeCategory('体检', item => item.copyWith({ isLock: true }));
  const group = await groups.createGroup('周末', 0xff2196f3);
  await trackers.moveCategoriesToGroup(['跑步'], group);
  filter.select({ groupUuid: group });
  filter.toggleTag('健康');
  await trackers.renameOrDeleteTag('健康', '身体');
  expect([filter.scopeTitle, filter.describe()]).toEqual(['周末', '全部 · 分组:周末 · 标签:身体']);
  // A chosen tag is enough for this: a new tracker would not be sure to carry it.
  expect(filter.takesNewOnes).toBe(false);
  expect(filter.visibleItemNames).toEqual(['跑步']);

  await groups.deleteGroup(group);
  // The filter falls back to the default group and keeps the tag. 体检 was never moved out of that
  // group and has the tag too, so only its lock keeps it off the list here.
  expect([filter.groupUuid, filter.scopeTitle, filter.visibleItemNames]).toEqual(['', '默认', ['跑步']]);
  filter.select({ groupUuid: '' });
  expect(filter.takesNewOnes).toBe(true);
  await trackers.renameOrDeleteTag('身体', '');
  expect(filter.selectedTags.size).toBe(0);

  filter.select({ groupUuid: 'not here yet' });
  expect(filter.scopeTitle).toBe('分组待同步');
  // The next account has none of these groups.
  await groups.takeOff(() => true);
  // A change in a store makes the filter compare the generation of the groups with the one it
  // remembers; when they differ, it drops the group and the tags.
  await record('跑步');
  expect(filter.hasActiveFilter).toBe(false);
});

test('a search looks into records, but not into those of a locked tracker', async () => {
  // Only the second record is kept by name, to be deleted at the end. It is the newer one, and so
  // comes first in the results.
  const [, home] = [await record('跑步', 1, { desc: 'Park run' }), await record('跑步', 0, { desc: 'park' })];
  await record('睡眠', 0, { value: '7.5', unit: '小时', desc: 'PARK' });
  await stores.trackers.changeCategory('睡眠', item => item.copyWith({ isLock: true }));
  // Creates a tracker without any record, which a search can find by its name alone.
  await stores.trackers.changeCategory('空', item => item);
  const found = (text: string) => {
    filter.setSearchText(text);
    // The descriptions are joined by commas, so a name followed by a bare space was found without
    // records to show.
    return [...filter.searchResults].map(([name, records]) => `${name} ${records.map(({ desc }) => desc)}`);
  };
  expect(found('park')).toEqual(['跑步 park,Park run']);
  expect(found('PARK RUN')).toEqual(['跑步 Park run']);
  expect(found('睡')).toEqual(['睡眠 ']);
  expect(found('空')).toEqual(['空 ']);
  expect(found('run park')).toEqual([]);

  // Fills the cached results with two records, so that the deletion has something outdated to
  // replace.
  found('park');
  await stores.trackers.deleteRecord(home.id);
  expect(filter.searchResults.get('跑步')?.length).toBe(1);
});
