/*
 * Runs two devices, a and b, against one service and checks what each holds after they have
 * exchanged their changes. Most tests make an event on a, let both settle, change it on one or
 * both sides, settle again and compare. Devices and service live through the whole run, so each
 * test uses ids and titles of its own and has to undo the faults, locks and spies it sets. Some
 * tests step in while a push is under way, and the last one talks to the service directly to play
 * a later version.
 */
import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { changeEffectsKey, type TakeBack } from '../../app_state/effects.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { HttpError } from '../../platform/http.ts';
import { defaultAccountId } from '../calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { CalendarEvent, type EventFields } from '../model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { changeEventDay } from '../operations/save_event.ts';
import { seriesNeedsOf } from '../operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../series/edit_event_series.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { eventManagerKey } from '../store/event_manager.ts';

/**
 * The token is for requests that a test sends to the service itself, past both devices.
 */
const { service, token, a, b, settle } = await startTwoDevices();

const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);

/**
 * 23 June 2025 is a Monday, so adding 7 days gives the second day of a weekly series that starts
 * here.
 */
const monday = DateTime.wall(2025, 6, 23, 10);
const before = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });
/**
 * Gives the event from a first and from b second; the comparisons below rely on that order.
 */
const both = (id: string) => [a, b].map(device => eventsOf(device).getEvent(id));

test('what is made on one device is on the other, with its calendar', async () => {
  const trip = new CalendarCategory({
    id: 'trip',
    name: '旅行',
    color: 0xff4caf50,
    accountId: defaultAccountId,
  });
  // The calendar is stored before the events, as 'dinner' names it by its id.
  await a.services.get(calendarAccountManagerKey).addCategory(trip);
  // 23 June 2025 is the 28th day of the fifth lunar month, so the lunar data agrees with the start
  // of the event.
  const lunar = { isLunar: true, originYear: 2025, lunarMonth: 5, lunarDay: 28 };
  await eventsOf(a).addEventList([
    new CalendarEvent({ id: 'dentist', title: '看牙', start: monday, reminders: [before(10)] }),
    new CalendarEvent({
      ...{ id: 'dinner', title: '聚餐', categoryId: 'trip', start: monday, end: monday.with({ hour: 12 }) },
      recurrence: new RecurrenceRule({ frequency: 'yearly' }),
      specialData: new SpecialDateData(lunar),
    }),
    new CalendarEvent({
      ...{
        id: 'mother',
        title: '妈妈',
        categoryId: 'default_category_birthday',
        allDay: true,
        start: monday,
      },
      specialData: new SpecialDateData({ type: 'birthday', originYear: 1960 }),
    }),
  ]);
  await settle();
  for (const id of ['dentist', 'dinner', 'mother']) {
    const [here, there] = both(id);
    // Compares the whole events, so a field that gets lost on the way fails here even if nobody
    // thought of naming it.
    expect(there).toEqual(here);
    expect(there).toMatchObject({ needsCloudSync: false, syncStatus: 'synced' });
  }
});

test('what was changed on both holds on both', async () => {
  const daily = new RecurrenceRule({ frequency: 'daily' });
  await eventsOf(a).addEvent(
    new CalendarEvent({ id: 'run', title: '跑步', start: monday, recurrence: daily, reminders: [before(5)] }),
  );
  await settle();
  // Takes a single day out of the series, counted from its first day.
  const leaveOut = (device: CloudDevice, later: number) =>
    eventsOf(device).change(edit =>
      deleteFromEventSeries(edit, seriesNeedsOf(device.services), {
        ...{ seriesId: 'run', date: monday.addDays(later), scope: 'single' },
      }),
    );
  // Each device leaves out another day, 24 June on a and 25 June on b. Both have to be missing in
  // the end, so neither list of left out days may replace the other.
  await leaveOut(a, 1);
  // The 5 stays and 60 is added here, while b replaces the 5 by 30. Together that makes 30 and 60:
  // the 5 is gone because one side replaced it.
  await eventsOf(a).saveEvent('run', event =>
    event.copyWith({ title: '晨跑', reminders: [before(5), before(60)] }),
  );
  await leaveOut(b, 2);
  await eventsOf(b).saveEvent('run', event =>
    event.copyWith({ location: '玄武湖', reminders: [before(30)] }),
  );
  // On a busy machine, one of them may have sent last, and the other not heard of it yet.
  const isApart = () => both('run').some(event => event?.location !== '玄武湖');
  // Settles at least once and at most ten times, and stops as soon as the place set on b is on
  // both.
  for (let tries = 0; tries === 0 || (tries < 10 && isApart()); tries++) await settle();
  for (const event of both('run')) {
    expect(event).toMatchObject({ title: '晨跑', location: '玄武湖', needsCloudSync: false });
    const without = event?.exDates?.map(date => date.daysSince(monday)).sort();
    expect(without).toEqual([1, 2]);
    const minutes = event?.reminders?.map(({ trigger }) => trigger.offset / microsPerMinute);
    // Sets are compared because the order of the merged reminders is of no concern here.
    expect(new Set(minutes)).toEqual(new Set([30, 60]));
  }
});

test('a new cover leaves the date to whoever has changed that', async () => {
  const specialData = new SpecialDateData({ type: 'countdown', originYear: 2025, coverPresetKey: 'sea' });
  const categoryId = 'default_category_countdown';
  await eventsOf(a).addEvent(new CalendarEvent({ id: 'exam', categoryId, start: monday, specialData }));
  await settle();
  const start = monday.addDays(1);
  // The end moves along with the start, so the event keeps no length.
  await eventsOf(a).saveEvent('exam', event => event.copyWith({ start, end: start }));
  // b still has the old start when it saves. The special data must arrive without carrying that
  // old date back over the new one.
  await eventsOf(b).saveEvent('exam', event =>
    event.copyWith({ specialData: specialData.copyWith({ coverPresetKey: 'hill' }) }),
  );
  await settle();
  for (const event of both('exam')) {
    expect(event).toMatchObject({ start, specialData: { coverPresetKey: 'hill' } });
  }
});

test('a reminder rings where its event is now, and no more where it was', async () => {
  // DateTime counts in microseconds, so this is ten hours from now on the clock of b. With a
  // reminder 10 minutes ahead, the first ringing is due after 590 minutes.
  const start = b.device.clock.now.add(600 * microsPerMinute);
  const at = { start, reminders: [before(10)] };
  const ids = ['earlier', 'deleted', 'same'];
  await eventsOf(a).addEventList(ids.map(id => new CalendarEvent({ id, title: id, ...at })));
  await settle();
  // Five hours sooner means a start after 300 minutes and a reminder after 290.
  const earlier = start.add(-300 * microsPerMinute);
  await eventsOf(b).saveEvent('earlier', event => event.copyWith({ start: earlier, end: earlier }));
  await eventsOf(b).deleteEvent('deleted');
  await settle();
  for (const { device } of [a, b]) {
    // Each round moves the clock on by 300 minutes. The first takes in minute 290 and must ring
    // 'earlier' alone; the second takes in minute 590 and must ring 'same' alone. There 'earlier'
    // would ring again if its old reminder were still set, and 'deleted' if its deletion had not
    // reached the ringer.
    for (const title of ['earlier', 'same']) {
      // Emptied before each round, so that the list holds nothing but what this round rings.
      device.ringer.rung.length = 0;
      device.clock.advance(300 * 60_000);
      await vi.waitFor(() =>
        expect(device.ringer.rung.map(({ reminder }) => reminder.title)).toEqual([title]),
      );
    }
  }
});

test('an event on its way to another account is left alone', async () => {
  await eventsOf(a).addEvent(new CalendarEvent({ id: 'visit', title: '探亲', start: monday }));
  await settle();
  // Holds the event on b as if it were being moved, until `end` is called.
  const end = b.services.get(calendarMoveLockKey).acquire([], ['visit']);
  await eventsOf(a).saveEvent('visit', event => event.copyWith({ title: '回家' }));
  await settle();
  expect(both('visit').map(event => event?.title)).toEqual(['回家', '探亲']);
  // Leaving the event alone is no failure, so the user is told nothing.
  expect(b.engine.pullNotice).toBeNull();
  end?.();
  // The change that was passed over has to come with a later exchange; it must not count as
  // received while the lock was held.
  await settle();
  expect(both('visit').map(event => event?.title)).toEqual(['回家', '回家']);
});

// Both devices change 30 June of the same series before they know of each other. One changed day
// must come out of it, with the title from a and the place from b, whether or not the first push
// of a got through.
test.each([false, true])(
  'a day that was changed alone on both is one of its series; lost: %s',
  async isLost => {
    const weekly = new RecurrenceRule({ frequency: 'weekly' });
    await eventsOf(a).addEvent(
      new CalendarEvent({ id: 'class', title: '书法', start: monday, recurrence: weekly }),
    );
    await settle();
    const changeDay = (device: CloudDevice, change: (event: CalendarEvent) => CalendarEvent) =>
      eventsOf(device).change(edit => {
        const day = { seriesId: 'class', date: monday.addDays(7), scope: 'single' } as const;
        editEventSeries(edit, seriesNeedsOf(device.services), day, change);
      });
    await changeDay(a, event => event.copyWith({ title: '书法考试' }));
    if (isLost) {
      // The renamed day is sent as it was, though another version has come meanwhile.
      const end = service.fault('unreachable', { path: '/sync/push' });
      await a.catchUp();
      end();
    }
    await changeDay(b, event => event.copyWith({ location: '文化宫' }));
    // b sends first, a then meets that version with its own change, and b fetches what came of it.
    for (const device of [b, a, b]) await device.settle();
    const shown = (device: CloudDevice) =>
      eventsOf(device).events.filter(({ title }) => title.startsWith('书法'));
    for (const device of [a, b]) {
      // Lists must match in length too, so a second copy of the changed day would fail here.
      expect(shown(device)).toMatchObject([{ id: 'class' }, { title: '书法考试', location: '文化宫' }]);
    }
    // Deleting the whole series must take the changed day with it, although that is stored as an
    // event of its own.
    await eventsOf(b).change(edit =>
      deleteFromEventSeries(edit, seriesNeedsOf(b.services), {
        seriesId: 'class',
        date: monday,
        scope: 'all',
      }),
    );
    await settle();
    for (const device of [a, b]) expect(shown(device)).toEqual([]);
  },
);

test('a changed day stays with its series, though that is cut while the day is sent, and the cut can be undone', async () => {
  const weekly = new RecurrenceRule({ frequency: 'weekly' });
  await eventsOf(a).addEvent(
    new CalendarEvent({ id: 'swim', title: '游泳', start: monday, recurrence: weekly }),
  );
  await settle();
  // Weeks are counted from the first day: 1 is 30 June and 3 is 14 July, which is the 20250714 in
  // the expected ids.
  const change = (week: number, scope: SeriesScope, edit: Changes<EventFields>) =>
    changeEventDay(a.services, { seriesId: 'swim', date: monday.addDays(7 * week), scope }, event =>
      event.copyWith(edit),
    );
  const undo: TakeBack[] = [];
  const { http } = a.device;
  const send = http.send.bind(http);
  // Steps in between the service taking the changed day and a hearing of it. The day is sent as
  // part of the old series, and by the time the answer arrives a later part has been cut off from
  // 30 June on.
  const sending = vi.spyOn(http, 'send').mockImplementation(async request => {
    const answer = await send(request);
    // The cut fills `undo`, so it happens on the first push alone; without this check each further
    // push would cut again.
    if (!request.url.includes('/sync/push') || undo.length > 0) return answer;
    const effects = a.services.get(changeEffectsKey);
    // Listens during the cut alone, so undo[0] takes back the cut and not the change of the day.
    const leave = effects.join({ stored: (_, __, takeBack) => undo.push(takeBack) });
    await change(1, 'future', { location: '东馆' });
    leave();
    return answer;
  });
  await change(3, 'single', { title: '游泳比赛' });
  await settle();
  sending.mockRestore();
  const day = (device: CloudDevice) => eventsOf(device).events.find(({ title }) => title === '游泳比赛');
  for (const device of [a, b]) {
    const series = eventsOf(device).events.find(
      ({ location, recurrence }) => location === '东馆' && recurrence,
    );
    // 14 July lies behind the cut, so the day has to take the place of the new part and be tied to
    // that part by its id. After the cut is undone, both must point back to 'swim'.
    expect(day(device)).toMatchObject({
      location: '东馆',
      icsUid: `${series?.icsUid}_EXCLUDE_DATE_20250714`,
    });
  }
  await undo[0]?.();
  await settle();
  for (const device of [a, b]) {
    expect(day(device)).toMatchObject({ location: null, icsUid: 'swim_EXCLUDE_DATE_20250714' });
  }
});

test('a day is back in its series when its change is taken back before the answer to it has come', async () => {
  const weekly = new RecurrenceRule({ frequency: 'weekly' });
  await eventsOf(a).addEvent(
    new CalendarEvent({ id: 'choir', title: '合唱', start: monday, recurrence: weekly }),
  );
  await settle();
  // Keeps the output quiet while an answer is lost on purpose; it is restored with the other spy.
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  const undo: TakeBack[] = [];
  // Joined before the change, so the way back is at hand when the first push is answered.
  const leave = a.services.get(changeEffectsKey).join({ stored: (_, __, takeBack) => undo.push(takeBack) });
  const { http } = a.device;
  const send = http.send.bind(http);
  // The service takes the changed day and b fetches it. Then a takes its change back and the
  // answer is dropped, so a cannot know from it that the day ever arrived.
  const sending = vi.spyOn(http, 'send').mockImplementation(async request => {
    const answer = await send(request);
    if (!request.url.includes('/sync/push')) return answer;
    // The other device sees each step of this one, which waits for the answer however long that takes.
    const standing = vi.spyOn(a.device.clock, 'advance').mockReturnValue();
    await b.settle();
    standing.mockRestore();
    // Takes the way back out of the list. Once that is empty, pushes get their answers as usual
    // and a can send what it still has.
    const takeBack = undo.shift();
    if (!takeBack) return answer;
    await takeBack();
    throw new HttpError('closed', 'The answer got lost');
  });
  await changeEventDay(a.services, { seriesId: 'choir', date: monday.addDays(7), scope: 'single' }, event =>
    event.copyWith({ title: '演出' }),
  );
  leave();
  await settle();
  for (const spy of [sending, errors]) spy.mockRestore();
  for (const device of [a, b]) {
    const choir = eventsOf(device).events.filter(({ title }) => ['合唱', '演出'].includes(title));
    // Just the series may remain, with no day left out. A stray '演出' would make the list too long,
    // and a gap would show in `exDates`.
    expect(choir).toMatchObject([{ id: 'choir', exDates: null }]);
  }
});

test('what only a later version can read stays as it wrote it, whatever is changed here', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  // Hides the function of the same name above; here it holds the fields that the two events share.
  const both = { start: monday, recurrence, reminders: [before(10), before(5)] };
  await eventsOf(a).addEventList([
    new CalendarEvent({ id: 'yoga', title: '瑜伽', ...both }),
    new CalendarEvent({ id: 'tides', title: '看潮', ...both }),
  ]);
  await settle();
  // Asking from time 0 brings the rows whatever has been fetched before. The time in the answer
  // goes along, as writeLater needs it for its push.
  const rowOf = async (id: string) => {
    const { event_list: rows, event_last_server_time } = await service.ask(
      'GET /sync/batch_pull',
      { event_last_server_time: 0 },
      token,
    );
    const row = (rows as { client_id: string; data: string }[]).find(({ client_id }) => client_id === id);
    return { ...row, data: JSON.parse(row?.data ?? ''), event_last_server_time };
  };
  // Stores a row as a later version could have left it, with one more field on the first reminder
  // and the given fields in the recurrence. It returns the `ext_data` it wrote, to compare with
  // what stands there at the end.
  const writeLater = async (id: string, later: object) => {
    const { data, event_last_server_time: time, ...row } = await rowOf(id);
    const [first, ...others] = data.ext_data.reminders;
    const reminders = [{ ...first, voice: '轻声' }, ...others];
    const ext_data = {
      ...data.ext_data,
      reminders,
      recurrence: { ...data.ext_data.recurrence, ...later },
    };
    const item = { ...row, data: JSON.stringify({ ...data, ext_data }) };
    await service.ask(`POST /sync/push?data_type=1&last_server_time=${time}`, { data: [item] }, token);
    return ext_data;
  };
  // An additional field leaves this repeat readable, while a frequency of 12 makes the other one
  // fail on b with the notice checked below.
  const readable = await writeLater('yoga', { byHours: [7, 19] });
  const unreadable = await writeLater('tides', { frequency: 12 });
  await b.catchUp();
  expect(b.engine.pullNotice).toContain('重复方式来自更新的版本');
  // b changes the place and drops the reminder of 5 minutes, in the event it could read as well as
  // in the other.
  for (const id of ['yoga', 'tides']) {
    await eventsOf(b).saveEvent(id, event => event.copyWith({ location: '公园', reminders: [before(10)] }));
  }
  // Several rounds give a wrong version time to travel to the service and back.
  for (let round = 0; round < 3; round++) for (const device of [a, b]) await device.catchUp();

  const { data: sent } = await rowOf('yoga');
  expect(sent.location).toBe('公园');
  expect(sent.ext_data.recurrence).toEqual(readable.recurrence);
  // The remaining reminder still has the additional field, although b changed the list it stands
  // in.
  expect(sent.ext_data.reminders).toEqual([readable.reminders[0]]);
  // For the unreadable row nothing in `ext_data` may change, not even the reminder that b dropped.
  // The new place stays on b all the same.
  expect((await rowOf('tides')).data.ext_data).toEqual(unreadable);
  expect(eventsOf(b).getEvent('tides')?.location).toBe('公园');
});
