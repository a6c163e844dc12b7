import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { editEventSeries } from '../../events/series/edit_event_series.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { changeTodoOccurrence } from '../../events/series/todo_series.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { ringingRemindersKey } from '../ringing/ringing_reminders.ts';
import { notificationManagerKey } from './notification_manager.ts';

/**
 * Milliseconds, as the device clock counts them. DateTime.add takes microseconds instead, hence
 * microsPerMinute beside it: mixing the two puts a reminder off by a factor of a thousand.
 */
const minute = 60_000;

beforeEach(() => {
  // The manager logs its counts to console.info after it has stored a plan, which would clutter
  // the test output.
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

type Managers = Awaited<ReturnType<typeof start>>;

/**
 * Starts the services and returns once the device holds a plan made with continuous reminders on.
 * The setting matters because a reminder is planned as continuous only if both it and the setting
 * say so.
 */
async function start(device: TestDevice) {
  const services = await startServices(device);
  const settings = services.get(appSettingsKey);
  const notifications = services.get(notificationManagerKey);
  settings.change({ continuousReminders: true });
  await notifications.requestReminderSettingsSave();
  return {
    services,
    settings,
    notifications,
    events: services.get(eventManagerKey),
    todos: services.get(todoManagerKey),
    calendars: services.get(calendarAccountManagerKey),
  };
}

/**
 * One continuous reminder for each lead, in minutes before the start: before(10, 5) on an event at
 * minute 12 is due at minutes 2 and 7, and before(0) at the start itself.
 */
function before(...minutes: number[]): readonly EventReminder[] {
  const triggers = minutes.map(lead => ReminderTrigger.relative('beforeStart', lead * microsPerMinute));
  return triggers.map(trigger => new EventReminder({ trigger, continuous: true }));
}

/**
 * Lists all rings so far, also those from before a reopen, so expectations grow within a test. A
 * reminder that was put off and rings again is listed twice.
 */
function rungTitles({ ringer }: TestDevice): string[] {
  return ringer.rung.map(({ reminder }) => reminder.title);
}

/**
 * Reads the plan back from the device rather than from the manager, so it shows what was really
 * stored. Undefined means that there is no plan, an empty list that there is one with nothing to
 * ring for.
 */
async function plannedTitles({ reminders }: TestDevice): Promise<string[] | undefined> {
  return (await reminders.readPlan())?.reminders.map(({ title }) => title);
}

test('events and todos ring, also after a restart, unless they are done, deleted or switched off', async () => {
  await using device = await createTestDevice();
  const { events, todos, notifications } = await start(device);
  // Reads the clock at each call, so all items set up before the clock moves count from the same
  // minute 0.
  const inMinutes = (minutes: number) => device.clock.now.add(minutes * microsPerMinute);
  await events.addEventList([
    new CalendarEvent({ title: '会议', start: inMinutes(13), reminders: before(10) }),
    new CalendarEvent({ id: 'x', title: '取消', start: inMinutes(13), reminders: before(9) }),
  ]);
  await todos.addTodo(new TodoItem({ id: 'a', title: '买票', start: inMinutes(5), reminders: before(0) }));
  await todos.addTodo(new TodoItem({ id: 'b', title: '做完', start: inMinutes(6), reminders: before(0) }));
  await todos.addTodo(new TodoItem({ title: '晚些', start: inMinutes(60), reminders: before(0) }));
  await events.deleteEvent('x');
  for (const [id, isCompleted] of [['a', true] as const, ['b', true] as const, ['a', false] as const]) {
    await todos.updateTodo(id, todo => todo.copyWith({ isCompleted }));
  }
  await notifications.rebuildLocalReminders();
  device.clock.advance(4 * minute);
  expect(rungTitles(device)).toEqual(['会议']);

  device.clock.instant += 10 * minute;
  const later = await device.reopen();
  const again = await start(later);
  const { notices } = again.services.get(ringingRemindersKey);
  // Both count as missed after the restart: one never rang, the other rang at minute 3 and was not
  // answered.
  expect(notices.value.map(({ reminder, isMissed }) => `${reminder.title} ${isMissed}`)).toEqual([
    '买票 true',
    '会议 true',
  ]);

  again.settings.change({ enableAppNotifications: false });
  await again.notifications.rebuildLocalReminders();
  // Switching notifications off stores an empty plan, and holds then refuses what was told
  // already, so the open notices go as well.
  expect(await plannedTitles(later)).toEqual([]);
  expect(notices.value).toEqual([]);
  again.settings.change({ enableAppNotifications: true });
  await again.notifications.rebuildLocalReminders();
  later.clock.advance(60 * minute);
  expect(rungTitles(later)).toEqual(['会议', '晚些']);
});

const byTitle = (title: string) => (event: CalendarEvent) => event.copyWith({ title });

/**
 * Edits series 'a' from one of its days: that day alone by default, or that day and those after it
 * with the scope 'future'.
 */
function changeDay(
  date: DateTime,
  { events, services }: Managers,
  change: (event: CalendarEvent) => CalendarEvent,
  scope: SeriesScope = 'single',
) {
  const occurrence = { seriesId: 'a', date, scope };
  return events.change(edit => editEventSeries(edit, seriesNeedsOf(services), occurrence, change));
}

/**
 * Shows or hides the work category, and with it the events filed there, without touching the
 * events themselves.
 */
const showWork = ({ calendars }: Managers, isEnabled: boolean) => {
  const work = calendars.allCalendarCategories.filter(({ id }) => id === 'default_category_work');
  return calendars.updateCategoriesAndSync(work, category => category.copyWith({ isEnabled }));
};

// Each row gives what happens while the reminder is put off, the title of the second ring or null
// for none, and the change itself. A new title is taken over, whereas a changed time, a deletion
// or a hidden calendar ends the reminder.
test.each<[string, string | null, (managers: Managers, today: DateTime) => unknown]>([
  ['is renamed', '新', ({ events }) => events.saveEvent('a', byTitle('新'))],
  [
    'reminds otherwise',
    '旧',
    ({ events }) => events.saveEvent('a', event => event.copyWith({ reminders: [] })),
  ],
  ['is renamed for that day', '新', (managers, today) => changeDay(today, managers, byTitle('新'))],
  [
    'is renamed from that day on',
    '新',
    (managers, today) => changeDay(today, managers, byTitle('新'), 'future'),
  ],
  [
    'is moved on that day',
    null,
    (managers, today) =>
      changeDay(today, managers, event => event.copyWith({ start: today.with({ hour: 20 }) })),
  ],
  ['is not what was saved', '旧', ({ events }) => events.saveEvent('b', byTitle('新'))],
  ['gets another tone', '旧', ({ settings }) => settings.change({ reminderSound: 'gentle' })],
  ['is deleted', null, ({ events }) => events.deleteEvent('a')],
  [
    'is taken out of its series',
    null,
    ({ events }, today) => events.saveEvent('a', event => event.copyWith({ exDates: [today] })),
  ],
  [
    'is moved',
    null,
    ({ events }, today) =>
      events.saveEvent('a', event => event.copyWith({ start: today.with({ hour: 20 }) })),
  ],
  ['is in a calendar that is switched off', null, managers => showWork(managers, false)],
  ['is silenced with all others', null, ({ settings }) => settings.change({ enableAppNotifications: false })],
])('an event that was put off and %s rings again: %s', async (_, title, change) => {
  await using device = await createTestDevice();
  const managers = await start(device);
  const { events, notifications } = managers;
  const event = new CalendarEvent({
    id: 'a',
    title: '旧',
    categoryId: 'default_category_work',
    start: device.clock.now.add(13 * microsPerMinute).addDays(-1),
    recurrence: new RecurrenceRule({ frequency: 'daily' }),
    reminders: before(10),
  });
  // The second event has no reminders. It is there for the row that saves an event other than the
  // one put off.
  await events.addEventList([event, new CalendarEvent({ id: 'b' })]);
  await notifications.rebuildLocalReminders();
  device.clock.advance(3 * minute);
  const [ringing] = notifications.sessions.value;
  await device.reminders.snooze(ringing?.reminder.id ?? '');
  await change(managers, device.clock.today);
  // Saves the settings before it plans, which the rows that change a setting need, and waits for a
  // plan begun after the change.
  await notifications.requestReminderSettingsSave();
  // Reaches minute 9, far enough for the put-off reminder to ring again but long before
  // tomorrow's.
  device.clock.advance(6 * minute);
  expect(rungTitles(device)).toEqual(title === null ? ['旧'] : ['旧', title]);
});

// Reminders are due at minutes 2 and 7. Stopping the first must silence the second too, and a mere
// change of title must not undo that.
test('stopping an event silences its other reminders until its time or its reminders change', async () => {
  await using device = await createTestDevice();
  const { events, notifications } = await start(device);
  const startTime = device.clock.now.add(12 * microsPerMinute);
  await events.addEvent(
    new CalendarEvent({ id: 'a', title: '会议', start: startTime, reminders: before(10, 5) }),
  );
  await notifications.rebuildLocalReminders();
  device.clock.advance(2 * minute);
  const [ringing] = notifications.sessions.value;
  if (ringing) await notifications.stopAllOf(ringing.reminder);
  await events.saveEvent('a', byTitle('周会'));
  await notifications.rebuildLocalReminders();
  // Minute 10, past the second reminder at minute 7, which stays silent.
  device.clock.advance(8 * minute);
  expect(rungTitles(device)).toEqual(['会议']);

  await events.saveEvent('a', event => event.copyWith({ start: startTime.add(60 * microsPerMinute) }));
  await notifications.rebuildLocalReminders();
  // The event now starts at minute 72, so its reminders are due at minutes 62 and 67. The clock
  // goes from 10 to 80 and both ring, under the new title.
  device.clock.advance(70 * minute);
  expect(rungTitles(device)).toEqual(['会议', '周会', '周会']);
});

// A new time or new reminders make the event a fresh one to ring for, and that lasts even when the
// old values return. Hiding its calendar says nothing about the event, so it stays stopped.
test.each<[string, string, (managers: Managers) => Promise<unknown>]>([
  [
    'gets other reminders',
    'rings again',
    ({ events }) => events.saveEvent('a', event => event.copyWith({ reminders: before(6, 5) })),
  ],
  [
    'is moved',
    'rings again',
    ({ events }) =>
      events.saveEvent('a', event => event.copyWith({ start: event.start?.addDays(1) ?? null })),
  ],
  ['is hidden with its calendar', 'stays silent', managers => showWork(managers, false)],
])('an event that was stopped and %s %s when that is taken back', async (_, outcome, change) => {
  await using device = await createTestDevice();
  const managers = await start(device);
  const { events, notifications } = managers;
  const startTime = device.clock.now.add(12 * microsPerMinute);
  const event = new CalendarEvent({
    ...{ id: 'a', title: '会议', start: startTime, reminders: before(10, 5) },
    categoryId: 'default_category_work',
  });
  // The copy on the next day lies in a category that stays shown, so the plan is not empty while
  // the first event is hidden. It is not due within this test.
  await events.addEventList([
    event,
    event.copyWith({ id: 'b', start: startTime.addDays(1), categoryId: 'default_category_family' }),
  ]);
  await notifications.rebuildLocalReminders();
  device.clock.advance(2 * minute);
  const [ringing] = notifications.sessions.value;
  if (ringing) await notifications.stopAllOf(ringing.reminder);
  await change(managers);
  // Plans while the change is in force. Without waiting here, the change and its reversal could
  // end up in one plan, which would see no difference.
  await notifications.rebuildLocalReminders();
  const isHidden = outcome === 'stays silent';
  await showWork(managers, true);
  // Puts the original event back whatever is stored now, with its old start and reminders.
  await events.saveEvent('a', () => event);
  await notifications.rebuildLocalReminders();
  // Reaches minute 7 exactly, when the reminder five minutes before the start is due.
  device.clock.advance(5 * minute);
  expect(rungTitles(device)).toEqual(isHidden ? ['会议'] : ['会议', '会议']);
});

test('what is said about a day of a todo still counts once the day is edited alone', async () => {
  await using device = await createTestDevice();
  const { todos, notifications, services } = await start(device);
  const context = seriesNeedsOf(services);
  for (const [title, lead] of [['吃药', 10] as const, ['浇花', 9] as const]) {
    const time = device.clock.now.add(12 * microsPerMinute).addDays(-3);
    const recurrence = new RecurrenceRule({ frequency: 'daily' });
    await todos.addTodo(
      new TodoItem({ id: title, title, start: time, recurrence, reminders: before(lead, 5) }),
    );
  }
  await notifications.rebuildLocalReminders();
  device.clock.advance(3 * minute);
  const [putOff, stopped] = notifications.sessions.value;
  await device.reminders.snooze(putOff?.reminder.id ?? '');
  if (stopped) await notifications.stopAllOf(stopped.reminder);
  for (const series of todos.todos) {
    const day = { series, date: device.clock.today, scope: 'single' } as const;
    const edit = (todo: TodoItem) => todo.copyWith({ title: `${todo.title}!` });
    await todos.change(changes => changes.apply(changeTodoOccurrence(context, { ...day, edit })));
  }
  await notifications.rebuildLocalReminders();
  device.clock.advance(6 * minute);
  expect(rungTitles(device)).toEqual(['吃药', '浇花', '吃药!', '吃药!']);
});

test('a day that was moved onto another one of its series rings beside it', async () => {
  await using device = await createTestDevice();
  const managers = await start(device);
  const { events, notifications } = managers;
  const startTime = device.clock.now.add(12 * microsPerMinute);
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  await events.addEvent(
    new CalendarEvent({ id: 'a', title: '晨跑', start: startTime, recurrence, reminders: before(10, 5) }),
  );
  // Tomorrow's occurrence now starts at the same time as today's. Their reminders would share ids,
  // so the plan appends '+' to an id that is already taken, or one would replace the other on the
  // device.
  await changeDay(startTime.addDays(1), managers, event =>
    event.copyWith({ title: '牙医', start: startTime }),
  );
  await notifications.rebuildLocalReminders();
  device.clock.advance(3 * minute);
  const [first, ...others] = notifications.sessions.value.map(({ reminder }) => reminder);
  // Sorted because the order of two reminders due at the same minute does not matter here.
  expect([first?.title, ...others.map(({ title }) => title)].sort()).toEqual(['晨跑', '牙医']);
  // Stopping goes by the start of the id, which both share, and also by ownerId. The latter keeps
  // the other occurrence ringing.
  if (first) await notifications.stopAllOf(first);
  expect(notifications.sessions.value.map(({ reminder }) => reminder)).toEqual(others);
  device.clock.advance(5 * minute);
  // Skips the two rings of minute 2. At minute 7 only the occurrence that was not stopped rings.
  expect(rungTitles(device).slice(2)).toEqual(others.map(({ title }) => title));
});

test('a reminder that goes by the clock rings once on a flight', async () => {
  const shanghai = findZone('Asia/Shanghai') ?? expect.fail();
  const tokyo = findZone('Asia/Tokyo') ?? expect.fail();
  // Midnight UTC is 8:00 in Shanghai and 9:00 in Tokyo, so the same instant lies before the
  // reminder in one zone and on it in the other.
  await using device = await createTestDevice({ now: DateTime.utc(2026, 3, 10), timeZone: shanghai });
  const { events, notifications, services } = await start(device);
  // An all-day event starts at midnight, so nine hours after its start means 9:00 by the local
  // clock, wherever the device is.
  const nineOClock = ReminderTrigger.relative('afterStart', 9 * 60 * microsPerMinute);
  await events.addEvent(
    new CalendarEvent({
      title: '春分',
      start: device.clock.today,
      allDay: true,
      reminders: [new EventReminder({ trigger: nineOClock })],
    }),
  );
  const fly = async (from: ZoneRules, to: ZoneRules) => {
    device.timeZone.set(to);
    // The app has yet to hear of the new zone.
    setDeviceTimeZone(from);
    await services.get(timeZoneHelperKey).init();
    await notifications.rebuildLocalReminders();
  };
  await notifications.rebuildLocalReminders();
  // From eight o'clock to nine and back.
  await fly(shanghai, tokyo);
  expect(rungTitles(device)).toEqual(['春分']);
  await fly(tokyo, shanghai);
  // Passes 9:00 in Shanghai, the second time that the clock shows the hour of this reminder. It
  // has been told already and must not ring again.
  device.clock.advance(120 * minute);
  expect(rungTitles(device)).toEqual(['春分']);
});

test('what cannot be read or stored leaves the plan as it was, and is tried again', async () => {
  // A failed plan is reported through console.error, which is expected here.
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { events, notifications } = await start(device);
  const time = device.clock.instant + 3 * minute;
  let isReadable = true;
  notifications.addSource({
    kind: 'lesson',
    itemType: 'course',
    async whenLoaded() {},
    things() {
      // Stands for a source that fails to load. The plan must then keep the reminders that the
      // device already holds from it, instead of dropping them as if they were gone.
      if (!isReadable) throw new Error('No timetable');
      return [{}];
    },
    remindersOf: () => [
      {
        id: 'lesson|1',
        time,
        reading: null,
        title: '数学',
        body: '',
        payload: '1',
        isContinuous: false,
      },
    ],
    contentNow: () => null,
  });
  await notifications.rebuildLocalReminders();
  isReadable = false;
  const event = new CalendarEvent({ title: '会议', start: device.clock.now.add(5 * microsPerMinute) });
  await events.addEvent(event.copyWith({ reminders: before(0) }));
  await notifications.rebuildLocalReminders();
  expect(await plannedTitles(device)).toEqual(['数学', '会议']);
  // The service keeps what it has of them.
  expect([notifications.lacks('course'), notifications.lacks('event')]).toEqual([true, false]);

  // Fails a single write, so the plan with the new title is lost and the device keeps the previous
  // one.
  vi.spyOn(device.reminders, 'replacePlan').mockRejectedValueOnce(new SqlError('full', 'No room'));
  await events.saveEvent(event.id, byTitle('周会'));
  expect(await plannedTitles(device)).toEqual(['数学', '会议']);
  // One minute is the delay after which a failed plan is tried again.
  device.clock.advance(minute);
  await notifications.rebuildLocalReminders();
  expect(await plannedTitles(device)).toEqual(['数学', '周会']);
});

test('festivals and solar terms remind on the dates of each year', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2025, 6, 18) });
  // Twenty days before the solstice on June 21 is June 1. For 2025 that has passed by June 18, and
  // the one for 2026 lies within the year or so that a plan reaches, so exactly one reminder is
  // planned.
  const twentyDays = new EventReminder({
    trigger: ReminderTrigger.relative('beforeStart', 20 * 1440 * microsPerMinute),
  });
  // Written before the services start, so that they find it when they load.
  await device.preferences.write({
    built_in_event_reminders_v1: JSON.stringify({ 'solar_term:夏至': [twentyDays.toJson()] }),
  });
  const { calendars, notifications } = await start(device);
  const solarTerms = calendars.allCalendarCategories.filter(({ name }) => name === '节气');
  await calendars.updateCategoriesAndSync(solarTerms, category => category.copyWith({ isEnabled: true }));
  await notifications.rebuildLocalReminders();
  const planned = (await device.reminders.readPlan())?.reminders.map(
    ({ payload, time }) => `${payload} ${DateTime.fromInstant(time).toDeviceTime().formatDateKey()}`,
  );
  expect(planned).toEqual(['solar_term_2026_夏至 2026-06-01']);

  // Nobody has opened the app for a year.
  device.clock.instant = DateTime.wall(2026, 6, 25).instant;
  const later = await start(await device.reopen());
  const missed = later.services.get(ringingRemindersKey).notices.value;
  expect(missed.map(({ reminder }) => reminder.title)).toEqual(['夏至']);
});

test('an alarm that was put off rings once where alarms are switched off meanwhile', async () => {
  await using device = await createTestDevice();
  const { events, notifications, settings } = await start(device);
  const soon = device.clock.now.add(microsPerMinute);
  await events.addEvent(new CalendarEvent({ title: '会议', start: soon, reminders: before(0) }));
  await notifications.rebuildLocalReminders();
  device.clock.advance(minute);
  const [ringing] = notifications.sessions.value;
  await device.reminders.snooze(ringing?.reminder.id ?? '');
  settings.change({ continuousReminders: false });
  await notifications.requestReminderSettingsSave();
  device.clock.advance(5 * minute);
  // The put-off reminder still rings, but the new plan has made it an ordinary one, since the
  // setting is off by then.
  expect(device.ringer.rung.map(({ reminder }) => reminder.isContinuous)).toEqual([true, false]);
});
