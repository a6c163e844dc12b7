/*
 * Drives TrackerLinkState without its sheet: a test files records, opens a state, chooses or names
 * an item and reads what can be confirmed or unlinked. Services and trackers are set up anew
 * before each test. Records usually have to exist before open, because the constructor decides
 * from them whether to start with selecting or creating.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { type RecordManager, recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { trackerFilterOf } from '../../trackers/list/tracker_filter.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { TrackerLinkState } from './tracker_link.ts';

let device: TestDevice;
let services: Services;
let trackers: RecordManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
});
afterEach(() => device.dispose());

/** Adds records, each written as 类别:数值 单位. */
function record(name: string, ...records: readonly string[]) {
  const time = recordTimeOf(device.clock.now);
  return trackers.createRecords(
    records.map(text => {
      // "晨跑:5 公里" gives the type 晨跑, the value 5 and the unit 公里. In ":5 公里" the type is empty, so
      // the item has no categories.
      const [type, value, unit] = text.split(/[: ]/);
      return new TrackerRecord({ name, type, value, unit, ...time });
    }),
  );
}

/**
 * The line break in the default name shows that a suggested name is brought onto one line.
 */
function open(link: TrackingLink | null = null, defaultName = '每天\n跑步'): TrackerLinkState {
  const state = new TrackerLinkState({ services, defaultName, link });
  state.attach(() => {});
  return state;
}

const linked: TrackingLink = {
  ...{
    seriesId: 's',
    projectName: '跑步',
    projectRemoteId: '',
    recordType: '',
    isCheckIn: false,
    unit: '公里',
  },
};

// The columns are a label, the records, the expected description, the type to select and the
// expected link. Two units across categories leave no shared unit, so nothing can be confirmed
// until a type is chosen. Without categories the latest unit is taken, here 分钟.
test.each<[string, readonly string[], string, string, Partial<TrackingLink> | null]>([
  [
    'one unit for all',
    ['晨跑:5 公里', '夜跑:3 公里'],
    '记录数值（公里）',
    '',
    { recordType: '', unit: '公里' },
  ],
  ['several units', ['晨跑:5 公里', '跑步机:30 分钟'], '记录数值', '', null],
  [
    'several units',
    ['晨跑:5 公里', '跑步机:30 分钟'],
    '记录数值（分钟）',
    '跑步机',
    { recordType: '跑步机', unit: '分钟' },
  ],
  ['no categories', [':5 公里', ':30 分钟'], '记录数值（分钟）', '', { recordType: '', unit: '分钟' }],
])('an item with %s: %j, linked to %4$j', async (_, records, described, type, link) => {
  await record('跑步', ...records);
  const state = open();
  expect(state.canConfirm).toBe(false);
  await state.selectTrackerProject('跑步');
  // Has to follow the selection of the item, which sets the type back to an empty one.
  state.selectType(type);
  expect(state.describe('跑步')).toBe(described);
  const confirmed = state.confirm();
  if (link) expect(confirmed).toMatchObject({ projectName: '跑步', isCheckIn: false, ...link });
  else expect([confirmed, state.canConfirm]).toEqual([null, false]);
});

test('a new item needs a name of its own; one that is gone can be made again or given up', async () => {
  const first = open();
  expect([first.mode, first.newName]).toEqual(['create', '每天 跑步']);
  // A space and a zero-width space count as no name at all.
  first.setNew({ newName: ' \u200b' });
  expect([first.confirm(), first.nameError]).toEqual([null, '请输入追踪项目名称']);

  // No record of 跑步 exists yet, so the linked item counts as gone and the state suggests making it
  // again with its former name and unit.
  const again = open({ ...linked, recordType: '晨跑' });
  expect([again.mode, again.newName, again.newUnit, again.newIsCheckIn]).toEqual([
    'create',
    '跑步',
    '公里',
    false,
  ]);
  // The series id is kept, while the type 晨跑 is dropped: a new item has no categories.
  expect(again.confirm()).toEqual(linked);
  again.setMode('select');
  // An item that is gone can still be chosen, to end the link. It is not listed, so it cannot be
  // confirmed.
  await again.selectTrackerProject('跑步');
  expect([again.canUnlink, again.canConfirm]).toEqual([true, false]);

  await record('跑步', ':5 公里');
  again.setMode('create');
  // Without the zero-width space and the trailing blank this is 跑步, which exists by now.
  again.setNew({ newName: '跑\u200b步 ' });
  expect([again.confirm(), again.nameError]).toEqual([null, '已有同名项目，请换个名称']);
});

test('a locked item shows nothing until its owner has proved to be it, and is locked again after that', async () => {
  await record('跑步', '晨跑:5 公里');
  await record('咖啡', ':28 元');
  await trackers.changeCategory('跑步', item => item.copyWith({ isLock: true }));
  const prove = vi.fn(async () => false);
  services.provide(identityProofKey, { canAuthenticate: async () => true, authenticateToOpenNote: prove });
  const state = open({ ...linked, recordType: '晨跑' });
  // The name of the linked item is shown although it is locked, but the item is not preselected
  // and the link cannot be ended yet.
  expect([state.selectedName, state.linkedText, state.canUnlink]).toEqual([null, '跑步', false]);
  await state.selectTrackerProject('跑步');
  // After the failed proof the unit is still left out of the description.
  expect([state.describe('跑步'), state.canConfirm]).toEqual(['记录数值 · 当前关联 · 已加锁', false]);
  expect(prove.mock.calls).toEqual([['关联「跑步」追踪', '关联加锁追踪']]);

  prove.mockResolvedValue(true);
  await state.selectTrackerProject('跑步');
  expect([state.describe('跑步'), state.canUnlink]).toEqual(['记录数值（公里） · 当前关联 · 已加锁', true]);
  await state.selectTrackerProject('咖啡');
  // Choosing 咖啡 gives up the unlocking of 跑步. The new link keeps the series id of the former one.
  expect([state.isUsable('跑步'), state.confirm()?.seriesId]).toEqual([false, 's']);
});

test('it lists what the page of trackers does, and the link can be ended even where that hides it', async () => {
  await record('跑步', ':5 公里');
  await record('咖啡', ':28 元');
  await trackers.changeCategory('咖啡', item => item.copyWith({ isStar: true }));
  trackerFilterOf(services).select({ starOnly: true });
  const state = open(linked);
  // 跑步 has no star, so the filter of the trackers page hides it here as well.
  expect([state.names, state.filterText, state.isLinkedItemHidden]).toEqual([['咖啡'], '星标', true]);
  // The hidden item is still the selected one, which is enough to unlink. Confirming needs an item
  // that is listed.
  expect([state.canUnlink, state.canConfirm]).toEqual([true, false]);
  state.search('茶');
  expect(state.shownNames).toEqual([]);
});
