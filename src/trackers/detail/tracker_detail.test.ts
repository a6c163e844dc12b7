/*
 * Runs `TrackerDetailState` against real services on a test device, whose clock the tests move by
 * hand. Each test starts with one check-in, made at 23:58, so that midnight is two minutes away.
 * `attach` stands in for the page coming into sight, and the function it returns for the page
 * leaving.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerDetailState } from './tracker_detail.ts';

const minute = 60_000;

let device: TestDevice;
let services: Services;
const onClose = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  onClose.mockReset();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 23, 58) });
  services = await startServices(device);
  await checkIn();
});
afterEach(() => device.dispose());

const trackers = () => services.get(recordManagerKey);

function checkIn() {
  return trackers().createRecord(new TrackerRecord({ name: '健身', ...recordTimeOf(device.clock.now) }));
}

/** Opens the tracker as the page does. The function in the result takes it out of sight. */
function open(): [TrackerDetailState, () => void] {
  const detail = new TrackerDetailState({ services, name: '健身', onClose });
  return [detail, detail.attach(() => {})];
}

// Nothing is recorded between the first two checks, so the change of `countToday` must come from
// the new day alone.
test('what was done today is of the day before once midnight has passed, also while the machine slept', async () => {
  const [detail, leave] = open();
  await checkIn();
  expect([detail.countToday, detail.stats.thisWeek]).toEqual([2, 2]);
  device.clock.advance(2 * minute);
  // The two check-ins are now a day old, but Wednesday and Thursday are in the same week.
  expect([detail.countToday, detail.stats.thisWeek]).toEqual([0, 2]);

  await checkIn();
  expect(detail.countToday).toBe(1);
  // Timers stand still while the machine sleeps.
  device.clock.instant += 7 * 24 * 60 * minute;
  // Setting `instant` moved the time without running timers. This minute lets them run, and the
  // state finds that a week has gone by.
  device.clock.advance(minute);
  expect([detail.countToday, detail.stats.thisWeek, detail.stats.lastWeek]).toEqual([0, 0, 3]);
  leave();
});

// `onClose` is counted over the whole test: never for an unlocked or replaced tracker, once for
// leaving a locked one, and once more for the deletion.
test('a locked tracker closes when its page goes out of sight, a deleted one at once', async () => {
  const [, leaveUnlocked] = open();
  leaveUnlocked();
  expect(onClose).not.toHaveBeenCalled();

  await trackers().changeCategory('健身', item => item.copyWith({ isLock: true }));
  const [replaced, leaveReplaced] = open();
  // Another tracker is shown in its place.
  replaced.isGone = true;
  leaveReplaced();
  expect(onClose).not.toHaveBeenCalled();

  const [, leaveLocked] = open();
  leaveLocked();
  expect(onClose).toHaveBeenCalledTimes(1);

  const [, leave] = open();
  await trackers().deleteItem('健身');
  // Checked before `leave`, so the second call can only come from the deletion, not from a locked
  // tracker going out of sight.
  expect(onClose).toHaveBeenCalledTimes(2);
  leave();
});
