/*
 * Drives TimeZoneHelper through a hand-made port and a hand-moved clock, and checks what it does
 * to the device zone, which is shared by the whole module. Tests start from UTC, and the zone
 * found at load is put back afterwards. One test follows a device that answers and then changes;
 * the other gives three useless answers and expects UTC to stay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { utcRules } from '../../base/time/zone_rules.ts';
import { TimeZoneHelper } from './time_zone_helper.ts';

const initialZone = deviceTimeZone();
const clock = new ManualClock(0);
const port = {
  changes: new ChangeNotifier(),
  currentName: async () => 'America/New_York',
  availableNames: async (): Promise<readonly string[]> => ['Asia/Tokyo', 'Mars/Base', 'Asia/Shanghai'],
};

beforeEach(() => setDeviceTimeZone(utcRules));
afterEach(() => {
  setDeviceTimeZone(initialZone);
  vi.restoreAllMocks();
});

test('takes over the zone of the device, and again when it is set to another one', async () => {
  let currentName = 'America/New_York';
  const helper = new TimeZoneHelper({ ...port, currentName: async () => currentName }, clock);
  await helper.init();
  expect(deviceTimeZone().name).toBe('America/New_York');
  expect(helper.deviceTimeZoneName).toBe('America/New_York');
  // Mars/Base is dropped as unknown, and the current New York is added though the port does not
  // offer it.
  expect(await helper.availableZoneNames()).toEqual(['America/New_York', 'Asia/Shanghai', 'Asia/Tokyo']);

  currentName = 'Asia/Tokyo';
  // Listening comes before the notice, since the helper reads the new zone asynchronously and its
  // own notice tells when that is done.
  const changed = new Promise<void>(resolve => helper.changes.listen(resolve));
  port.changes.notify();
  await changed;
  expect(helper.currentTimeZoneName).toBe('Asia/Tokyo');
});

test.each([
  ['a zone that nobody knows', async () => 'Mars/Base', []],
  [
    'an error',
    async () => Promise.reject(new Error('refused')),
    ['[TimeZoneHelper] getLocalTimezone failed: Error: refused'],
  ],
  [
    'no answer',
    () => new Promise<string>(() => {}),
    ['[TimeZoneHelper] getLocalTimezone timeout, using fallback'],
  ],
])('%s leaves the app in UTC', async (_, currentName, logged) => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const helper = new TimeZoneHelper({ ...port, currentName, availableNames: async () => [] }, clock);
  const started = helper.init();
  // A turn of the real event loop lets a settled answer arrive before the clock jumps the two
  // seconds of the limit.
  await new Promise(resolve => setTimeout(resolve));
  clock.advance(2000);
  await started;
  expect([helper.currentTimeZoneName, helper.deviceTimeZoneName]).toEqual(['UTC', '']);
  expect(await helper.availableZoneNames()).toEqual(['UTC']);
  // The question for the available zones, asked just above, must add no warning of its own.
  expect(log.mock.calls.flat()).toEqual(logged);
});
