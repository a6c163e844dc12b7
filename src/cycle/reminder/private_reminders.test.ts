/*
 * Runs the app on a simulated device and follows the reminder before a period from plan to
 * ringing. The helpers save a period that began nine days ago, switch the reminder on and rebuild
 * the plan. The tests then change settings, move the clock, restart the app or change the zone,
 * and read the device's plan, its ringer or the notices. Most rebuild the plan themselves after a
 * change, so that it is up to date before the clock moves or the plan is read.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { ringingRemindersKey } from '../../reminders/ringing/ringing_reminders.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { type CycleManager, cycleManagerKey } from '../store/cycle_manager.ts';

/**
 * expect.fail never returns, so the constant has the type of a zone without null.
 */
const shanghai = findZone('Asia/Shanghai') ?? expect.fail();
/**
 * In milliseconds, as the clock's advance takes them.
 */
const hour = 3_600_000;
const day = 24 * hour;
const newYork = findZone('America/New_York') ?? expect.fail();

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/**
 * Takes the device from outside, so a test can start the app a second time on a device that was
 * reopened.
 */
async function start(device: TestDevice, pages = new OpenedPages(['cycle'])) {
  const services = await startServices(device, {}, pages);
  const notifications = services.get(notificationManagerKey);
  return {
    ...{ services, notifications, pages },
    cycles: services.get(cycleManagerKey),
    settings: services.get(appSettingsKey),
  };
}

/** A period of five days. The next one is expected 28 days after its start, give or take three. */
const periodFrom = (start: DateTime) => new CyclePeriod({ start, end: start.addDays(4) });

/**
 * With the clock on 10 January the period runs from 1 to 5 January. The next is expected on the
 * 29th, at the earliest on the 26th, and the default lead of two days puts the reminder on the
 * 24th at 09:00.
 */
async function startWithReminder(now: DateTime, timeZone = shanghai) {
  const device = await createTestDevice({ now, timeZone });
  const app = await start(device);
  await app.cycles.savePeriod(periodFrom(device.clock.today.addDays(-9)));
  await app.cycles.saveReminderSettings({ reminders: true });
  await app.notifications.rebuildLocalReminders();
  return { device, app };
}

/**
 * Writes the instant by the clocks of the zone and cuts it after the minutes, as in
 * 2027-01-24T09:00.
 */
function textOf({ time }: PlannedReminder, zone = shanghai): string {
  return DateTime.inZone(time, zone).toIso().slice(0, 16);
}

type Started = Awaited<ReturnType<typeof start>>;

const newest = ({ periods }: CycleManager) => periods[0] ?? expect.fail();
/**
 * Starts three days after the first period, so the reminder should move by three days too.
 */
const laterPeriod = { start: DateTime.wall(2027, 1, 4), end: DateTime.wall(2027, 1, 8) };

test('it moves with the forecast, and goes when there is none or nobody wants it', async () => {
  const { device, app } = await startWithReminder(DateTime.wall(2027, 1, 10, 10));
  await using _ = device;
  // Each row gives the plan expected after its change, and the changes add up, so the order
  // matters. A lead of 0 and 1290 minutes give 26 January at 21:30. A cycle of 30 days moves the
  // earliest start to the 28th, and the later period moves it to the 31st. An empty text means
  // that nothing is planned.
  const changes: readonly [string, (app: Started) => unknown][] = [
    ['2027-01-24T09:00', () => {}],
    ['2027-01-26T21:30', ({ cycles }) => cycles.saveReminderSettings({ lead: 0, reminderMinutes: 1290 })],
    ['', ({ cycles }) => cycles.saveSettings({ predictionPaused: true })],
    ['2027-01-28T21:30', ({ cycles }) => cycles.saveSettings({ predictionPaused: false, cycleLength: 30 })],
    ['', ({ settings }) => settings.change({ enableAppNotifications: false })],
    ['2027-01-28T21:30', ({ settings }) => settings.change({ enableAppNotifications: true })],
    ['', ({ cycles }) => cycles.saveReminderSettings({ reminders: false })],
    ['2027-01-28T21:30', ({ cycles }) => cycles.saveReminderSettings({ reminders: true })],
    ['2027-01-31T21:30', ({ cycles }) => cycles.savePeriod(newest(cycles).copyWith(laterPeriod))],
    ['', ({ cycles }) => cycles.deletePeriod(newest(cycles).uuid)],
  ];
  const planned: string[] = [];
  for (const [, change] of changes) {
    await change(app);
    await app.notifications.rebuildLocalReminders();
    // Joining an empty list gives an empty text, the same as having no plan at all. Two reminders
    // would show up as two times with a comma.
    planned.push((await device.reminders.readPlan())?.reminders.map(item => textOf(item)).join() ?? '');
  }
  expect(planned).toEqual(changes.map(([time]) => time));
});

test('it rings once, in words that say nothing, and opens the page', async () => {
  const { device, app } = await startWithReminder(DateTime.wall(2027, 1, 10, 10));
  await using _ = device;
  // Fourteen days less an hour after 10 January 10:00 is 24 January 09:00, the very minute the
  // reminder is due.
  device.clock.advance(14 * day - hour);
  expect(
    device.ringer.rung.map(({ reminder }) => `${textOf(reminder)} ${reminder.title} ${reminder.body}`),
  ).toEqual(['2027-01-24T09:00 个人日历提醒 有一项个人记录值得留意，打开Corvel日历查看。']);
  device.ringer.rung[0]?.answers.open();
  // The input is null because a notice doesn't say which day it is about. Polling gives the page
  // time to open.
  await expect.poll(() => app.pages.top).toMatchObject({ name: 'cycle', input: null });

  // After a restart, a saved setting and a new plan, the clock goes on to 26 January, and the
  // reminder that has already rung must not ring again.
  const later = await device.reopen();
  const { cycles, notifications } = await start(later);
  await cycles.saveReminderSettings({ show: true });
  await notifications.rebuildLocalReminders();
  later.clock.advance(2 * day);
  expect(device.ringer.rung).toHaveLength(1);
});

// Here the reminder is switched on before any period is saved, the reverse of startWithReminder.
// With no forecast there is nothing to ring for yet, so the question has to come after the period
// is saved.
test('switched on before there is anything to remind of, it asks later whether it may ring without a window', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 10, 10) });
  const { cycles, services } = await start(device);
  await cycles.saveReminderSettings({ reminders: true });
  await cycles.savePeriod(periodFrom(device.clock.today.addDays(-9)));
  await vi.waitFor(() => expect(services.get(backgroundRingingKey).isAsking.value).toBe(true));
});

test('what came due while the device was off is shown as missed, until the period has come', async () => {
  const { device } = await startWithReminder(DateTime.wall(2027, 1, 10, 10));
  await using _ = device;
  // Two days after the reminder was due on 24 January at 09:00, and before the app is started
  // again.
  device.clock.instant = DateTime.wall(2027, 1, 26, 8).instant;
  const { cycles, notifications, services } = await start(await device.reopen());
  const { notices } = services.get(ringingRemindersKey);
  expect(notices.value).toMatchObject([{ isMissed: true, reminder: { title: '个人日历提醒' } }]);
  // A period that began on the 25th replaces the forecast the notice was made for, so the notice
  // has nothing left to say and goes.
  await cycles.savePeriod(new CyclePeriod({ start: DateTime.wall(2027, 1, 25) }));
  await notifications.rebuildLocalReminders();
  expect(notices.value).toEqual([]);
  expect(device.ringer.rung).toEqual([]);
});

// The period begins on 20 February, so the next is expected on 20 March and the reminder falls on
// 15 March. For the traveller, nine in Shanghai is 21:00 on the 14th in New York. In the second
// row New York's clocks go forward on 14 March, so counting whole days of 24 hours would ring an
// hour late.
test.each([
  ['on a flight, by the clocks at home', shanghai, newYork],
  ['after the clocks have changed', newYork, newYork],
])('it rings at nine %s', async (_name, home, destination) => {
  const { device, app } = await startWithReminder(DateTime.wall(2027, 3, 1, 10), home);
  await using _ = device;
  device.timeZone.set(destination);
  // The app has yet to hear of the new zone.
  setDeviceTimeZone(home);
  // Comes before the rebuild, so that the plan is made once the app has had the chance to learn of
  // the new zone.
  await app.services.get(timeZoneHelperKey).init();
  await app.notifications.rebuildLocalReminders();
  device.clock.advance(15 * day);
  // Read by the clocks at home, since nine o'clock there is what both rows promise.
  expect(device.ringer.rung.map(({ reminder }) => textOf(reminder, home))).toEqual(['2027-03-15T09:00']);
});
