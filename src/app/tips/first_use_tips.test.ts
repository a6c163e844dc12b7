/*
 * Drives the state of the tips without drawing them: `openHome` supplies a home object, open
 * layers and the full list of tips, and the test clock decides when the delay is over. Reopening
 * the device plays the next start, so only what was written to the preferences carries over.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { OpenLayers, openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { coachTips } from './coach_tips.tsx';
import { FirstUseTipsState } from './first_use_tips.ts';

/**
 * Attaches the state as a mounted page would. `leave` detaches it, and `wait` moves the clock by
 * exactly the delay after which the tips appear.
 */
function openHome(device: TestDevice) {
  const layers = new OpenLayers();
  const record = vi.fn();
  const services = new Services()
    .provide(deviceKey, device)
    .provide(openLayersKey, layers)
    .provide(usageEventsKey, { record });
  // The state sets this to false once it shows the tips, which is why attaching again within the
  // same start brings nothing.
  const home = { mayShowTips: true };
  const guide = new FirstUseTipsState({ services, home, findTips: () => coachTips });
  const leave = guide.attach(() => {});
  const { clock } = device;
  return { guide, layers, clock, home, record, leave, wait: () => clock.advance(1_200) };
}

test('they come with each start until they were seen or skipped', async () => {
  let device = await createTestDevice();
  const first = openHome(device);
  expect(first.guide.tip).toBeUndefined();
  first.wait();
  first.guide.advanceGuide();
  expect(first.guide.tip).toBe(coachTips[1]);
  first.leave();
  // The phone was turned on its side and back.
  first.guide.attach(() => {});
  first.wait();
  expect(first.guide.tip).toBeUndefined();

  device = await device.reopen();
  const second = openHome(device);
  second.wait();
  expect(second.guide.tip).toBe(coachTips[0]);
  // With five tips, four calls move on and the fifth, made on the last tip, finishes.
  for (const _ of coachTips) second.guide.advanceGuide();
  expect(second.guide.tip).toBeUndefined();
  // Nothing is shown any more, so this must do nothing. Otherwise the event would be recorded
  // twice.
  second.guide.finishGuide();
  expect(second.record.mock.calls).toEqual([['onboarding_complete']]);
  // Finishing does not wait for its write, so the test has to before it reopens the device.
  await device.preferences.finishWrites();

  device = await device.reopen();
  const third = openHome(device);
  third.wait();
  expect(third.guide.tip).toBeUndefined();
  await device.dispose();
});

type Home = ReturnType<typeof openHome>;

test.each<[string, (home: Home) => void]>([
  [
    'a form is open',
    ({ layers, wait }) => {
      layers.add(() => {});
      wait();
    },
  ],
  [
    'a link has started the app',
    ({ home, wait }) => {
      home.mayShowTips = false;
      wait();
    },
  ],
  [
    'a reminder rings over them',
    ({ layers, wait }) => {
      wait();
      // The tips are a layer themselves. This second one makes the depth 2, which puts them off.
      layers.add(() => {});
    },
  ],
  [
    'a link leads elsewhere',
    ({ layers, clock, wait }) => {
      wait();
      void layers.leaveAll(clock);
    },
  ],
])('they wait for the next start when %s', async (_, happen) => {
  await using device = await createTestDevice();
  const home = openHome(device);
  happen(home);
  expect(home.guide.tip).toBeUndefined();
  // Only finishing writes this key. While it is absent, the next start shows the tips again.
  expect(device.preferences.has('onboarding_shown_v1')).toBe(false);
});
