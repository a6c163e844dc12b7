import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { allAbilities } from '../../platform/device.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { windowNoticesKey } from '../ringing/window_notices.ts';
import { backgroundRingingKey } from './background_ringing.ts';

test.each([
  ['to ring without a window', allAbilities, false],
  ['on a phone, to show notices', { ...allAbilities, ringsWhenClosed: false }, true],
])('asks once, after the first reminder, for the right %s', async (_, abilities, isAskable) => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ abilities });
  const services = await startServices(device);
  services.get(windowNoticesKey).isAskable.value = isAskable;
  const { isAsking } = services.get(backgroundRingingKey);
  const add = async (reminders: readonly EventReminder[]) => {
    const start = device.clock.now.add(microsPerHour);
    await services.get(eventManagerKey).addEvent(new CalendarEvent({ start, reminders }));
    await services.get(notificationManagerKey).rebuildLocalReminders();
  };
  await add([]);
  expect(isAsking.value).toBe(false);
  const atStart = new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) });
  await add([atStart]);
  await vi.waitFor(() => expect(isAsking.value).toBe(true));

  services.get(backgroundRingingKey).answer(false);
  await add([atStart]);
  expect(isAsking.value).toBe(false);
  await services.get(appSettingsKey).saveAllSettings();
  expect(device.preferences.getBool('reminder.background')).toBe(false);

  // Else nothing rings after the machine was started again.
  expect(services.get(backgroundRingingKey).canStartAtLogIn).toBe(true);
  services.get(backgroundRingingKey).answer(true, true);
  expect(device.tray.startsAtLogIn).toBe(true);
  vi.restoreAllMocks();
});
