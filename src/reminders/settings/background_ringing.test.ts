import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { backgroundRingingKey } from './background_ringing.ts';

test('asks once, after the first reminder, whether to ring without a window', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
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
  vi.restoreAllMocks();
});
