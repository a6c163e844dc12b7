import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { _appInit } from '../../app/start/app_init.ts';
import { createServices } from '../../app/start/app_services.ts';
import { pageNoticesKey } from '../../app_state/page_notices.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { type SoundSource, soundsKey } from '../../app_state/sounds.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { editEventSeries } from '../../events/series/edit_event_series.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { ReminderOverlayState } from './reminder_overlay.ts';
import { ringingRemindersKey } from './ringing_reminders.ts';

/**
 * In milliseconds, as the device clock counts. Event times are reckoned in microseconds, with
 * `microsPerMinute`.
 */
const minute = 60_000;

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});
// Also takes back the spies that a single test sets on the console, the device or a service, so
// that none reaches the next test.
afterEach(() => vi.restoreAllMocks());

/** `heard` says what plays on and what played once, `onDesktop` which notices the window shows there. */
async function openWindow(device: TestDevice) {
  const heard: string[] = [];
  const onDesktop = new Map<string, () => void>();
  const isMuted = new ValueNotifier(false);
  const services = createServices(
    device,
    { isVisible: new ValueNotifier(true), vibrate() {} },
    new OpenedPages([]),
  ).provide(soundsKey, {
    isMuted,
    prepare: async () => true,
    play(sound: SoundSource, { loop = false } = {}) {
      // A looped default.wav is noted as "on default", one that plays once as "once default".
      // Stopping it adds "silence", so the list keeps the order of starts and stops.
      heard.push(`${loop ? 'on' : 'once'} ${/(\w+)\.wav/.exec(String(sound))?.[1]}`);
      return () => heard.push('silence');
    },
  });
  services.provide(pageNoticesKey, {
    permission: 'allowed',
    async ask() {},
    listen() {},
    show({ title }, onPress) {
      // Kept by title, so a test can press a notice by name. The function returned takes it out
      // again, and the size of the map tells how many are still shown.
      onDesktop.set(title, onPress);
      return () => onDesktop.delete(title);
    },
  });
  await _appInit(device, services);
  const settings = services.get(appSettingsKey);
  // On in every window, so it is the `continuous` flag of each reminder that decides here between
  // an alarm and a notice.
  settings.change({ continuousReminders: true });
  const notifications = services.get(notificationManagerKey);
  await notifications.requestReminderSettingsSave();
  const ringing = services.get(ringingRemindersKey);
  const overlay = new ReminderOverlayState({ ringing, notifications, device });
  // Runs the overlay's state without drawing it. The empty function stands where a view would
  // redraw.
  overlay.attach(() => {});
  return {
    services,
    heard,
    isMuted,
    onDesktop,
    settings,
    notifications,
    ringing,
    overlay,
    events: services.get(eventManagerKey),
    layers: services.get(openLayersKey),
    // Read from the overlay and not from the ringing service, so these checks cover what the card
    // would show.
    alarms: () => overlay.sessions.map(({ title }) => title),
    notices: () => ringing.notices.value.map(({ reminder }) => reminder.title),
  };
}

type OpenedWindow = Awaited<ReturnType<typeof openWindow>>;

/** Each starts in an hour and reminds after so many minutes. */
async function addEvents(
  device: TestDevice,
  { events, notifications }: OpenedWindow,
  minutes: Readonly<Record<string, number>>,
  continuous: boolean,
): Promise<void> {
  const list = Object.entries(minutes).map(([id, after]) => {
    // Turns minutes from now into minutes before the start: 2 becomes 58 before an event that
    // begins at minute 60, so it rings at minute 2.
    const trigger = ReminderTrigger.relative('beforeStart', (60 - after) * microsPerMinute);
    const start = device.clock.now.add(60 * microsPerMinute);
    return new CalendarEvent({
      id,
      title: id,
      start,
      reminders: [new EventReminder({ trigger, continuous })],
    });
  });
  await events.addEventList(list);
  // Plans the reminders before the test goes on, so that they are in place when the clock moves.
  await notifications.rebuildLocalReminders();
}

test('alarms ring on, one after the other, until they are stopped or put off', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  // Added in the opposite order of their times, to show that the alarms follow the time of
  // ringing.
  await addEvents(device, window, { 午饭: 2, 开会: 1 }, true);
  device.clock.advance(2 * minute);
  await vi.waitFor(() => expect(window.heard.at(-1)).toBe('on default'));
  expect(window.alarms()).toEqual(['开会', '午饭']);
  // Asks for every open layer to close, but the one of the alarm has to stay. It goes only with
  // the last answer, where the depth is 0.
  window.layers.closeDownTo(0);
  expect(window.layers.depth).toBe(1);

  // Pressing the desktop notice of an alarm does not answer it: 开会 is still the first session
  // below.
  window.onDesktop.get('开会')?.();

  const { overlay } = window;
  const [first] = overlay.sessions;
  // Two answers in the same moment. The first sets `busy` before it waits, so the second returns
  // at once. 开会 is therefore put off and not stopped, and rings again later.
  if (first) await Promise.all([overlay.actOnSession(first, true), overlay.actOnSession(first, false)]);
  expect(window.alarms()).toEqual(['午饭']);
  const [second] = overlay.sessions;
  if (second) await overlay.actOnSession(second, false);
  expect([window.alarms(), window.heard.at(-1), window.layers.depth]).toEqual([[], 'silence', 0]);

  window.settings.change({ reminderSound: 'gentle' });
  await window.notifications.rebuildLocalReminders();
  device.clock.advance(5 * minute);
  await vi.waitFor(() => expect(window.heard.at(-1)).toBe('on gentle'));
  expect(window.alarms()).toEqual(['开会']);
  // It was put off at minute 2, not when it first rang at minute 1. Five minutes more make 7,
  // which is six after the first time.
  expect(overlay.sessions[0]?.time).toBe((first?.time ?? 0) + 6 * minute);
  // Nobody is there.
  device.clock.advance(9 * minute);
  expect(window.heard.at(-1)).toBe('on gentle');
  // The tenth minute since it rang again reaches the limit of the tone. Only the sound ends; the
  // alarm still waits for an answer.
  device.clock.advance(minute);
  expect([window.heard.at(-1), window.alarms()]).toEqual(['silence', ['开会']]);

  await addEvents(device, window, { 散步: 1 }, true);
  device.clock.advance(minute);
  await vi.waitFor(() => expect(window.heard.at(-1)).toBe('on gentle'));
  // Losing the connection silences the window at once, with no answer given and nothing to wait
  // for.
  device.windows.isConnected.value = false;
  expect(window.heard.at(-1)).toBe('silence');
});

test('an answer that does not get through leaves the alarm ringing, with a word', async () => {
  // The failures below are wanted, and the overlay logs them.
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const window = await openWindow(device);
  await addEvents(device, window, { 开会: 1 }, true);
  device.clock.advance(minute);
  const { overlay } = window;
  const [session] = overlay.sessions;
  if (!session) throw new Error('Nothing rings');

  // This answer never comes, so only the time limit of the overlay can end the wait.
  vi.spyOn(device.reminders, 'snooze').mockReturnValueOnce(new Promise(() => {}));
  const snoozed = overlay.actOnSession(session, true);
  // The limit is 5,000 ms: at 4,999 the overlay is still busy, and one more millisecond makes the
  // answer fail.
  device.clock.advance(4_999);
  expect(overlay.busy).toBe(true);
  device.clock.advance(1);
  await snoozed;
  expect([overlay.busy, overlay.errorText, window.alarms()]).toEqual([
    false,
    '延迟提醒未成功，请重试',
    ['开会'],
  ]);
  // Fails once only. The same press then goes through to the real method, which clears the error
  // and ends the alarm.
  vi.spyOn(device.reminders, 'settle').mockRejectedValueOnce(new Error('disk full'));
  await overlay.actOnSession(session, false);
  expect(overlay.errorText).toBe('停止提醒未成功，请重试');
  await overlay.actOnSession(session, false);
  expect([overlay.errorText, window.alarms()]).toEqual([null, []]);
});

test('other reminders sound once and stay to be read, until what they are about is done with', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  // Two reminders fall in the same minute and share one sound. The third comes a minute later and
  // sounds again.
  await addEvents(device, window, { 开会: 1, 午饭: 1, 买票: 2 }, false);
  device.clock.advance(minute);
  await vi.waitFor(() => expect(window.heard).toEqual(['once default']));
  device.clock.advance(minute);
  // The "silence" comes from the limit of six seconds on a tone that plays once, well before 买票 is
  // due.
  await vi.waitFor(() => expect(window.heard).toEqual(['once default', 'silence', 'once default']));
  expect(window.notices()).toEqual(['买票', '开会', '午饭']);
  // Two ways for a notice to go: 午饭 loses its event, and 开会 is closed by the user. Only 买票 is
  // left.
  await window.events.deleteEvent('午饭');
  await window.notifications.rebuildLocalReminders();
  const read = window.ringing.notices.value.filter(({ reminder }) => reminder.title === '开会');
  window.ringing.close(read.map(({ reminder }) => reminder.id));
  expect(window.notices()).toEqual(['买票']);

  // In sight for a while, it is told nowhere else.
  device.clock.advance(2 * minute);
  await vi.waitFor(() => expect(device.reminders.told.value).toEqual([]));
  expect(window.notices()).toEqual(['买票']);
});

test('the device sounds for a window that its browser keeps silent', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  window.isMuted.value = true;
  await addEvents(device, window, { 开会: 1 }, false);
  device.clock.advance(minute);
  await vi.waitFor(() => expect(window.notices()).toEqual(['开会']));
  // The window takes over the notices but leaves the sounds to the device, and so plays nothing
  // itself. Once it is no longer muted, it takes the sounds too, in the same step.
  expect([device.ringer.taken, window.heard]).toEqual([{ notices: true, sounds: false }, []]);
  window.isMuted.value = false;
  expect(device.ringer.taken?.sounds).toBe(true);
});

test('after a sleep, what is ahead rings, and what has begun is told once, without a sound', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  await addEvents(device, window, { 开会: 3, 午饭: 4 }, true);
  await addEvents(device, window, { 散步: 5 }, false);
  // Setting the time, instead of advancing the clock, plays a sleep. At minute 30 all three
  // reminders are late, but their events begin only at minute 60, so the two alarms still ring.
  device.clock.instant += 30 * minute;
  const early = await device.reopen();
  const next = await openWindow(early);
  expect([next.notices(), next.alarms(), next.heard]).toEqual([['散步'], ['开会', '午饭'], ['on default']]);

  // Now it is minute 90 and all three events have begun. Even the continuous ones come as notices,
  // and nothing sounds.
  early.clock.instant += 60 * minute;
  const later = await early.reopen();
  const last = await openWindow(later);
  await vi.waitFor(() => expect(last.notices()).toHaveLength(3));
  expect([last.alarms(), last.heard]).toEqual([[], []]);
  later.clock.advance(2 * minute);
  await vi.waitFor(() => expect(later.reminders.told.value).toEqual([]));
  // After two minutes in sight they count as told, so a further start does not bring them up
  // again.
  expect((await openWindow(await later.reopen())).notices()).toEqual([]);
});

test('a press on a notice of the desktop opens the item, or says that it is gone', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  await addEvents(device, window, { 起床: 1 }, true);
  device.clock.advance(minute);
  device.ringer.rung[0]?.answers.open();
  // An alarm waits in the window, to be stopped or put off.
  expect(window.alarms()).toEqual(['起床']);
  const [alarm] = window.overlay.sessions;
  if (alarm) await window.overlay.actOnSession(alarm, false);

  await addEvents(device, window, { 开会: 1, 午饭: 1 }, false);
  device.clock.advance(minute);
  // The reminders are not planned anew, so the notice is still there to be pressed when its event
  // is gone.
  await window.events.deleteEvent('午饭');
  // Skips 起床, which rang first in this test.
  const [, meeting, lunch] = device.ringer.rung;
  const opened: string[] = [];
  // Notes the ids in place of opening a page, so the test can tell which item a press has led to.
  vi.spyOn(window.services.get(itemOpenerKey), 'openItem').mockImplementation(({ id }) => opened.push(id));
  lunch?.answers.open();
  await vi.waitFor(() =>
    expect(window.services.get(toastCenterKey).overlayToast.value?.text).toBe(
      '这条提醒对应的日程或待办已被删除或改动',
    ),
  );
  meeting?.answers.open();
  await vi.waitFor(() => expect(device.reminders.told.value).toEqual([]));
  expect([opened, window.alarms(), window.onDesktop.size]).toEqual([['开会'], [], 0]);

  await addEvents(device, window, { 散步: 1 }, false);
  device.clock.advance(minute);
  // This press is on the notice of the window, the ones before were on those of the device. Either
  // way the item opens and the notice goes.
  window.onDesktop.get('散步')?.();
  await vi.waitFor(() => expect(opened).toEqual(['开会', '散步']));
  expect([window.notices(), window.onDesktop.size]).toEqual([[], 0]);

  await addEvents(device, window, { 跑步: 1 }, false);
  // Moves the start back a day and repeats it daily, so that today's is the second day of the
  // series.
  await window.events.saveEvent('跑步', event =>
    event.copyWith({
      start: event.start?.addDays(-1),
      recurrence: new RecurrenceRule({ frequency: 'daily' }),
    }),
  );
  await window.notifications.rebuildLocalReminders();
  device.clock.advance(minute);
  // Changes today alone. The notice still has the old title, yet its press must lead to the event
  // that now stands for this day, 慢跑.
  const today = { seriesId: '跑步', date: device.clock.today, scope: 'single' } as const;
  await window.events.change(edit =>
    editEventSeries(edit, seriesNeedsOf(window.services), today, event => event.copyWith({ title: '慢跑' })),
  );
  await window.notifications.rebuildLocalReminders();
  window.onDesktop.get('跑步')?.();
  await vi.waitFor(() => expect(opened).toHaveLength(3));
  expect(window.events.getEvent(opened[2] ?? '')?.title).toBe('慢跑');
});

test('of what was missed, the newest day of each series is told, and nothing that is long over', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  const daily = { recurrence: new RecurrenceRule({ frequency: 'daily' }) };
  const atStart = [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })];
  const start = device.clock.now.add(60 * microsPerMinute);
  await window.events.addEventList([
    new CalendarEvent({ id: '吃药', title: '吃药', start, ...daily, reminders: atStart }),
    new CalendarEvent({ id: '开会', title: '开会', start: start.addDays(8), reminders: atStart }),
    new CalendarEvent({ id: '旧事', title: '旧事', start: start.addDays(1), reminders: atStart }),
  ]);
  await window.notifications.rebuildLocalReminders();
  // Two hours after the start on day 12. 吃药 has come round on each day since day 0, 开会 was four
  // days ago and 旧事 eleven.
  device.clock.instant = start.addDays(12).instant + 120 * minute;
  const later = await device.reopen();
  const next = await openWindow(later);
  await vi.waitFor(() => expect(next.notices()).toEqual(['吃药', '开会']));
  // Days 0 to 12 give one notice, and the date in its payload shows that it is the newest.
  expect(next.ringing.notices.value[0]?.reminder.payload).toBe(
    `吃药__${start.addDays(12).toDeviceTime().formatDateKey()}`,
  );
  // What is over goes by itself once it has rung.
  await addEvents(later, next, { 散步: 1 }, false);
  later.clock.advance(minute);
  await vi.waitFor(() => expect(next.notices()).toContain('散步'));
  // Together with the minute before, this is 122 minutes after it was added, 62 past its start.
  later.clock.advance(121 * minute);
  expect(next.notices()).not.toContain('散步');
});

test('what a clock that ran ahead has taken for missed rings at its time', async () => {
  await using device = await createTestDevice();
  const window = await openWindow(device);
  await addEvents(device, window, { 开会: 30 }, false);
  const { instant } = device.clock;
  // Eight hours ahead, the event of minute 60 looks long begun, so its reminder is taken for
  // missed.
  device.clock.instant += 480 * minute;
  const later = await device.reopen();
  const next = await openWindow(later);
  await vi.waitFor(() => expect(next.notices()).toEqual(['开会']));
  // Back to minute 1, and a minute further to 2. The reminder of minute 30 is ahead again, so
  // planning anew has to withdraw the notice.
  later.clock.instant = instant + minute;
  later.clock.advance(minute);
  await next.notifications.rebuildLocalReminders();
  await vi.waitFor(() => expect(next.notices()).toEqual([]));
  // From minute 2 to minute 30, its own time.
  later.clock.advance(28 * minute);
  await vi.waitFor(() => expect(next.notices()).toEqual(['开会']));
  // One entry only: the device has not rung while the clock was wrong, and rings once at the right
  // time.
  expect(later.ringer.rung.map(({ reminder }) => reminder.title)).toEqual(['开会']);
});
