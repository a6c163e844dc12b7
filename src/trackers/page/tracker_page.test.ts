/*
 * Tests the page state without drawing it, on real services over a test device. Each test starts
 * with three trackers recorded today, two of them tagged, on a wide page. The tests change the
 * filter or the stores and then read the page, so they also check that its listeners pass changes
 * on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerPageState } from './tracker_page.ts';

let device: TestDevice;
let services: Services;
let page: TrackerPageState;
let leave: () => void;

// The manager must be loaded before records are added, and the page is made last, so it starts out
// loaded. '咖啡' stays untagged: filtering by the tag hides just that one.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  await trackers().whenLoaded();
  const time = recordTimeOf(device.clock.now);
  await trackers().createRecords(['跑步', '体重', '咖啡'].map(name => new TrackerRecord({ name, ...time })));
  for (const name of ['跑步', '体重']) await trackers().setCategoryTag(name, '健康');
  page = new TrackerPageState({ services, isSinglePane: false });
  leave = page.attach(() => {});
});
afterEach(async () => {
  leave();
  await device.dispose();
});

/**
 * Functions, not constants, because each test gets new services.
 */
const trackers = () => services.get(recordManagerKey);
const groups = () => services.get(recordGroupsKey);

test('what the filter hides stays chosen but is not moved, until another scope ends it all', () => {
  page.enterBatchMode();
  for (const name of ['跑步', '咖啡']) page.toggleChosen(name);
  page.filter.toggleTag('健康');
  expect(page.chosenItemNames).toEqual(['跑步']);
  // Listed are '跑步' and '体重', chosen are '跑步' and '咖啡'. One listed name is missing, so the first
  // call adds it and keeps the hidden one, which makes three. The second finds all listed names
  // chosen and clears everything, the hidden name too.
  page.toggleSelectAllVisible();
  expect([...page.batchSelection].sort()).toEqual(['体重', '咖啡', '跑步']);
  page.toggleSelectAllVisible();
  expect(page.batchSelection.size).toBe(0);

  page.toggleChosen('跑步');
  page.exitBatchModeThen(() => page.filter.select({ starOnly: true }));
  expect([page.batchMode, page.batchSelection.size]).toEqual([false, 0]);
});

test('an open tracker closes when the list beside it has it no more; alone on a phone, only when it is gone', async () => {
  page.show({ name: '咖啡' });
  page.filter.toggleTag('健康');
  expect(page.opened).toBeNull();

  // On a single pane the open tracker only has to exist. No tracker is starred, so the list is
  // empty, yet '咖啡' stays open until it is deleted.
  page.props = { services, isSinglePane: true };
  page.show({ name: '咖啡' });
  page.filter.select({ starOnly: true });
  expect(page.selectedItemName).toBe('咖啡');
  await trackers().deleteItem('咖啡');
  expect(page.opened).toBeNull();
});

test('the numbers beside groups and tags follow a group that is deleted, as the choice does', async () => {
  const sport = await groups().createGroup('运动', 0xff2196f3);
  await trackers().moveCategoriesToGroup(['跑步'], sport);
  page.filter.select({ groupUuid: sport });
  // Group counts ignore the chosen group: 1 in it, 2 without one. Tag counts follow it: two
  // trackers have the tag, but only '跑步' is in the group.
  const { ofGroup, ofTag, ofTime } = page.counts;
  expect([ofGroup.get(sport), ofGroup.get(''), [...ofTag], ofTime.today]).toEqual([1, 2, [['健康', 1]], 3]);

  // The choice moves to the empty string, trackers without a group, and all 3 are counted there.
  await groups().deleteGroup(sport);
  expect([page.filter.groupUuid, page.counts.ofGroup.get('')]).toEqual(['', 3]);
});
