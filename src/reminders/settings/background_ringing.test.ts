/*
 * These tests drive the question whether reminders may ring in the background, from a saved
 * reminder to the stored answer. The first runs on three devices and saves events through the
 * event manager, so the service hears of them by itself. The second takes the path of festivals,
 * whose reminders are kept elsewhere and are reported by the editing function. The question opens
 * after several awaited steps, so both tests wait for it to appear.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { holidayCategoryId } from '../../events/range/builtin_day_key.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { allAbilities } from '../../platform/device.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { windowNoticesKey } from '../ringing/window_notices.ts';
import { backgroundRingingKey } from './background_ringing.ts';
import { editOwnReminders } from './edit_read_only_reminders.tsx';

// The permission matters just where `ringsWhenClosed` is false. The first row passes 'refused' and
// is asked all the same, because there the alarm ability decides. The other two cover both
// permission values that let a phone ask.
test.each([
  ['to ring without a window', allAbilities, 'refused'],
  ['on a phone, to show notices', { ...allAbilities, ringsWhenClosed: false }, 'askable'],
  [
    'on an iPhone, to show them from its home screen',
    { ...allAbilities, ringsWhenClosed: false },
    'homeScreen',
  ],
] as const)('asks once, after the first reminder, for the right %s', async (_, abilities, permission) => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ abilities });
  const services = await startServices(device);
  // The service reads the permission anew at each save, so it has to be set before the first event
  // is added.
  services.get(windowNoticesKey).permission.value = permission;
  const { isAsking } = services.get(backgroundRingingKey);
  const add = async (reminders: readonly EventReminder[]) => {
    // An hour ahead, a reminder at the start is still to come and enters the plan. The question
    // stays closed while the plan is empty.
    const start = device.clock.now.add(microsPerHour);
    await services.get(eventManagerKey).addEvent(new CalendarEvent({ start, reminders }));
    await services.get(notificationManagerKey).rebuildLocalReminders();
  };
  // An event without reminders does not count as a saved reminder.
  await add([]);
  expect(isAsking.value).toBe(false);
  const atStart = new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) });
  await add([atStart]);
  await vi.waitFor(() => expect(isAsking.value).toBe(true));

  // The answer turns `ringsInBackground` from null to false, and only null leaves the question
  // open. The next reminder therefore asks nothing.
  services.get(backgroundRingingKey).answer(false);
  await add([atStart]);
  expect(isAsking.value).toBe(false);
  await services.get(appSettingsKey).saveAllSettings();
  expect(device.preferences.getBool('reminder.background')).toBe(false);

  // Else nothing rings after the machine was started again.
  expect(services.get(backgroundRingingKey).canStartAtLogIn).toBe(true);
  // This changes the earlier refusal, and the second argument also turns on the start at log-in.
  services.get(backgroundRingingKey).answer(true, true);
  expect(device.tray.startsAtLogIn).toBe(true);
  vi.restoreAllMocks();
});

test('whoever is reminded of a festival first is asked, too', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.stubGlobal('window', { innerWidth: 1280, innerHeight: 800 });
  await using device = await createTestDevice();
  const services = await startServices(device);
  const onTheDay = new EventReminder({ trigger: ReminderTrigger.relative('afterStart', 9 * microsPerHour) });
  // The form is not shown: the sheet resolves at once, as if the user had chosen this one
  // reminder.
  vi.spyOn(services.get(presenterKey), 'showAdaptiveFormSheet').mockResolvedValue([onTheDay]);
  const calendars = services.get(calendarAccountManagerKey);
  const festivals = calendars.allCalendarCategories.filter(({ id }) => id === holidayCategoryId);
  await calendars.updateCategoriesAndSync(festivals, category => category.copyWith({ isEnabled: true }));
  const { today } = device.clock;
  const { calendar } = services.get(holidayManagerKey);
  // The search begins tomorrow, so a reminder nine hours into the festival cannot have passed
  // already. The default calls `expect.fail()` just when the year holds no festival.
  const [festival = expect.fail()] = calendar.holidaysBetween(today.addDays(1), today.addDays(365));
  // This saves to the store for built-in days, not through the event manager, so
  // `editOwnReminders` itself has to tell the service.
  await editOwnReminders(services, { categoryId: holidayCategoryId, id: festival.id, title: '' });
  await vi.waitFor(() => expect(services.get(backgroundRingingKey).isAsking.value).toBe(true));
});
