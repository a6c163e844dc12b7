/*
 * Drives the tracker actions through the app's real services on a test device, with the record
 * editor replaced by a mock. A fresh device and one unlocked tracker, 跑步, are set up before each
 * test; its single record has the value 5 公里. Time moves only when a test advances the device's
 * clock, and dialogs, proofs of identity and the group sheet are answered by the test itself.
 * Results are read back from the record manager and from the text of the current toast, which is
 * how the actions report failure.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { moveItemsToGroup } from './move_trackers.tsx';
import { openTracker } from './open_tracker.ts';
import { quickCheckIn } from './quick_check_in.tsx';
import { deleteTracker, toggleTrackerLockWithVerification, toggleTrackerStar } from './tracker_actions.ts';
import { TrackerListState } from './tracker_list.ts';

/**
 * The mock factory below is hoisted above the imports, so the function it hands out has to be
 * hoisted as well.
 */
const showTrackerRecordEditor = vi.hoisted(() => vi.fn());
vi.mock('../editor/show_tracker_record_editor.tsx', () => ({ showTrackerRecordEditor }));

let device: TestDevice;
let services: Services;
let trackers: RecordManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
  await record('跑步', { value: '5', unit: '公里' });
});
afterEach(() => device.dispose());

/**
 * Reads the category anew on each call. A test that needs what the user saw earlier must keep the
 * returned object in a variable.
 */
const item = () => trackers.categoryByName('跑步');
const message = () => services.get(toastCenterKey).toast.value?.text;

/**
 * The given fields are spread last, so they win over the time taken from the clock.
 */
function record(name: string, fields: Partial<TrackerRecord> = {}) {
  return trackers.createRecord(new TrackerRecord({ name, ...recordTimeOf(device.clock.now), ...fields }));
}

/** Refuses each proof, unless a test says otherwise. */
function provideProof() {
  const canAuthenticate = vi.fn(async () => true);
  const prove = vi.fn(async () => false);
  services.provide(identityProofKey, { canAuthenticate, authenticateToOpenNote: prove });
  return { canAuthenticate, prove };
}

test('nothing is locked that nobody could open, and what is locked asks for a proof each time', async () => {
  const { canAuthenticate, prove } = provideProof();
  // Only the first press finds a device that cannot authenticate: the tracker stays unlocked and
  // the toast tells why.
  canAuthenticate.mockResolvedValueOnce(false);
  await toggleTrackerLockWithVerification(services, item());
  expect([item().isLock, message()]).toEqual([false, '设备不支持生物识别且未设置密码']);

  // Both presses pass the same snapshot with `isLock: false`, so both ask for locked and the
  // second does not undo the first. Locking asks only whether a proof is possible, hence no call
  // of `prove`.
  const seenUnlocked = item();
  await toggleTrackerLockWithVerification(services, seenUnlocked);
  await toggleTrackerLockWithVerification(services, seenUnlocked);
  expect([item().isLock, prove.mock.calls]).toEqual([true, []]);

  // With each proof refused, opening, unlocking and deleting all leave things as they were. The
  // recorded arguments show that each action asks again, in its own words.
  const show = vi.fn();
  await openTracker(services, '跑步', undefined, show);
  await toggleTrackerLockWithVerification(services, item());
  expect(await deleteTracker(services, '跑步')).toBeNull();
  expect([item().isLock, show.mock.calls, prove.mock.calls]).toEqual([
    true,
    [],
    [
      ['解锁「跑步」追踪', '解锁追踪'],
      ['解锁「跑步」', '解锁追踪'],
      ['删除「跑步」追踪', '删除追踪'],
    ],
  ]);

  // From here on proofs succeed: the tracker opens with the given record id, and the next press
  // unlocks it.
  prove.mockResolvedValue(true);
  await openTracker(services, '跑步', '1', show);
  await toggleTrackerLockWithVerification(services, item());
  expect([item().isLock, show.mock.calls]).toEqual([false, [[{ name: '跑步', recordId: '1' }]]]);
});

test('a tracker goes with its records, and a late press on it does not bring it back', async () => {
  // Kept from before the deletion, as a row still on screen would hold it.
  const seen = item();
  await record('跑步');
  // Not awaited yet, because the deletion waits for the dialog that the next step answers. The
  // question counts 2 records: the one of the setup and the one just added.
  const deletion = deleteTracker(services, '跑步');
  expect(await answerConfirm(services.get(presenterKey))).toBe(
    '删除追踪分类: 确认删除「跑步」吗？\n\n这会同时删除该分类下的全部 2 条追踪记录，且不可撤销。',
  );
  expect(await deletion).toBe(2);
  // Each of these names a tracker that is gone. None may create it again, so the store has to stay
  // empty.
  await toggleTrackerStar(services, seen);
  await trackers.setCategoryTag('跑步', '健康');
  await quickCheckIn(services, '跑步');
  await openTracker(services, '跑步');
  expect([trackers.hasAnyTracker, message()]).toEqual([false, '这个追踪项目已被删除']);
});

test('打卡 records this moment once for a double press, and says when it fails', async () => {
  await record('早起', { type: '早', desc: '六点前' });
  device.clock.advance(60_000);
  // Two presses at once and a third right after add a single record. It lies one minute after the
  // first one and takes over its type and description, which leaves one other record.
  await Promise.all([quickCheckIn(services, '早起'), quickCheckIn(services, '早起')]);
  await quickCheckIn(services, '早起');
  const [newest, ...others] = trackers.recordsOfName('早起');
  expect([newest?.time.minute, newest?.type, newest?.desc, others.length]).toEqual([1, '早', '六点前', 1]);

  device.clock.advance(500);
  // Lets the end of the pause be noticed.
  await Promise.resolve();
  // The pause is over, so this press does reach the store, which refuses it once. The count stays
  // at 2.
  vi.spyOn(trackers, 'change').mockRejectedValueOnce(new Error('no'));
  await quickCheckIn(services, '早起');
  expect([message(), trackers.recordsOfName('早起').length]).toEqual(['打卡失败，请重试', 2]);
});

test('打卡 asks where the newest record has a value, and shows that of a locked tracker on its page alone', async () => {
  // Gives what the editor was last called with. The clock moves on 500 ms first, or the press
  // would fall into the pause after the one before.
  const asked = async (options?: { isUnlocked: boolean }) => {
    device.clock.advance(500);
    await Promise.resolve();
    await quickCheckIn(services, '跑步', undefined, options);
    return showTrackerRecordEditor.mock.lastCall?.[1];
  };
  expect(await asked()).toMatchObject({ name: '跑步', value: '5', unit: '公里' });
  await trackers.changeCategory('跑步', run => run.copyWith({ isLock: true }));
  // The value of a locked tracker is handed to the editor only when the caller says that it is
  // unlocked.
  expect(await asked()).not.toHaveProperty('value');
  expect(await asked({ isUnlocked: true })).toMatchObject({ value: '5', isUnlocked: true });
  // The mocked editor saves nothing, so three presses that asked leave the one record of the
  // setup.
  expect(trackers.recordsOfName('跑步').length).toBe(1);
});

test('what was moved is counted without those that are gone', async () => {
  await record('咖啡');
  const groups = services.get(recordGroupsKey);
  const weekend = await groups.createGroup('周末', 0xff2196f3);
  // Stands for a user who picks this group in the sheet, each time it is shown.
  const choose = vi.spyOn(services.get(presenterKey), 'showAdaptiveFormSheet');
  choose.mockResolvedValue({ uuid: weekend });
  // Three names go in, but 没有 does not exist, so the message counts 2.
  expect(await moveItemsToGroup(services, ['跑步', '咖啡', '没有'])).toBe(true);
  expect(message()).toBe('已将 2 个项目移至「周末」');
  expect(await moveItemsToGroup(services, ['没有'])).toBe(false);
  // The sheet still answers with the uuid of the group that is now deleted, so the move cannot be
  // completed.
  await groups.deleteGroup(weekend);
  expect([await moveItemsToGroup(services, ['跑步']), message()]).toEqual([false, '移动未完成，请重试']);
});

test('a record changes what the list draws of its own tracker alone, midnight of all; locked ones keep quiet', async () => {
  await record('睡眠', { value: '7.5', unit: '小时' });
  await trackers.setCategoryTag('睡眠', '健康');
  await trackers.changeCategory('睡眠', sleep => sleep.copyWith({ isLock: true }));
  const list = new TrackerListState({ services, isSinglePane: false });
  // Keeps the category object itself beside its facts, so that its identity can be compared later.
  const drawn = () => new Map(trackers.categories.map(each => [each.name, { each, ...list.factsOf(each) }]));
  const before = drawn();
  // The tracker has a value and a tag in the store, but a locked one gives both as empty.
  expect(before.get('睡眠')).toMatchObject({ count: 1, age: '今天', value: '', tag: '' });

  await record('跑步', { value: '6' });
  const after = drawn();
  expect(after.get('跑步')).toMatchObject({ count: 2, age: '今天', value: '6' });
  expect(after.get('睡眠')).toEqual(before.get('睡眠'));
  // The very same object, not just an equal one: `TrackerItem` is memoised and compares its props
  // by identity.
  expect(after.get('睡眠')?.each).toBe(before.get('睡眠')?.each);

  // 15 hours and one minute carry the clock past midnight. No record has changed, yet both ages
  // must.
  device.clock.advance(15 * 3_600_000 + 60_000);
  expect([...drawn().values()].map(({ age }) => age)).toEqual(['1天前', '1天前']);
});
