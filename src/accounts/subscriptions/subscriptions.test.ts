/*
 * Takes subscribed calendars through the whole path of an update: a feed is published, fetched
 * through the account sync, merged with the stored events and read back from the event manager or
 * the agenda. The tests change the feed, the way the server answers or the calendar itself between
 * two updates, and check which events are saved, kept or deleted. Device, server and services are
 * shared variables that are set anew before each test. The helpers read them at each call, so they
 * also work after a test has reopened its device.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { FeedServer, feedOf, type Manner } from '../../../tests/harness/feed_server.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { resolveTimeZone } from '../../calendar_core/time/resolve_time_zone.ts';
import { subscriptionAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { calendarSubscriptionsKey } from '../../events/calendars/calendar_subscriptions.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { updateCalendar } from '../sync/update_now.ts';

const id = 'timetable';
const maths = ['UID:maths', 'SUMMARY:数学', 'DTSTART;TZID=Asia/Shanghai:20250618T090000', 'DESCRIPTION:\\n'];
const physics = ['UID:physics', 'SUMMARY:物理', 'DTSTART:20250619T100000', `DESCRIPTION:${'力'.repeat(99)}`];
/**
 * Without a UID its identity is made of its content, so a changed title or day would make it
 * another event.
 */
const sportsDay = ['SUMMARY:运动会', 'DTSTART;VALUE=DATE:20250620'];
const reading = ['UID:reading', 'SUMMARY:晨读', 'DTSTART:20250616T073000', 'RRULE:FREQ=DAILY'];
/**
 * It shares the UID of the daily lesson, but its RECURRENCE-ID becomes part of the identity, so
 * the two are stored as separate events.
 */
const movedReading = [
  'UID:reading',
  'SUMMARY:晨读',
  'RECURRENCE-ID:20250619T073000',
  'DTSTART:20250619T163000',
];

let device: TestDevice;
let server: FeedServer;
let services: Services;
let events: EventManager;

beforeEach(async () => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  device = await createTestDevice();
  server = await FeedServer.start();
  await start();
});
afterEach(async () => {
  await server[Symbol.asyncDispose]();
  await device.dispose();
});

/**
 * Also called after a device is reopened: services and events have to be replaced together, or the
 * helpers would go on asking the old ones.
 */
async function start(): Promise<void> {
  services = await startServices(device);
  events = services.get(eventManagerKey);
}

async function subscribe(values: Partial<CalendarCategory> = {}): Promise<void> {
  const calendarUrl = `${server.url}/timetable.ics`;
  const category = { id, name: '课表', accountId: subscriptionAccountId, isWritable: false, calendarUrl };
  await services.get(calendarAccountManagerKey).addCategory(new CalendarCategory({ ...category, ...values }));
}

const publish = (lessons: readonly (readonly string[])[], ...manners: readonly Manner[]) =>
  server.publish('/timetable.ics', feedOf(...lessons), ...manners);

/**
 * Looked up at each call, because a change puts a copy in the place of the category and an older
 * one would still hold the former address.
 */
function calendar(): CalendarCategory {
  const category = services.get(calendarAccountManagerKey).findCalendarCategory(id);
  if (!category) throw new Error('No calendar');
  return category;
}

const update = () => services.get(accountSyncKey).pullCategoryEvents(calendar());
const toast = () => services.get(toastCenterKey).toast.value?.text;

const stored = () => events.eventsOfCategory(id);
const titles = () => stored().map(({ title }) => title);
const find = (title: string) => stored().find(event => event.title === title) as CalendarEvent;
const change = (values: Partial<CalendarCategory>) =>
  services
    .get(calendarAccountManagerKey)
    .updateCategoriesAndSync([calendar()], stored => stored.copyWith(values));
/** When events begin on that day of June. */
const timesOn = (day: number) => {
  const date = DateTime.wall(2025, 6, day);
  const entries = services.get(agendaItemsKey).viewEntriesOfRange(date, date);
  // Cuts hours and minutes out of the ISO text: 2025-06-19T16:30:00 gives 16:30.
  return entries.map(({ start }) => start.toIso().slice(11, 16));
};
const minutesBefore = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });

test('a calendar follows its feed, and what was set here stays', async () => {
  await subscribe();
  publish([maths, physics, sportsDay]);
  expect(await update()).toBe(true);
  expect(titles()).toEqual(['数学', '物理', '运动会']);
  const { id: mathsId } = find('数学');
  // The flag is what makes mergeFeed keep these reminders. Without it, those of the feed or the
  // usual ones would replace them.
  const own = { reminders: [minutesBefore(5)], hasLocalReminderOverride: true };
  await events.saveEvent(mathsId, event => event.copyWith(own));

  // The same UID finds the stored event again, so it keeps its id under a new title. The other two
  // are not in this whole feed and are deleted.
  publish([['UID:maths', 'SUMMARY:高等数学', 'DTSTART:20250618T090000'], reading]);
  expect(await update()).toBe(true);
  expect(titles().toSorted()).toEqual(['晨读', '高等数学']);
  expect(find('高等数学')).toMatchObject({ id: mathsId, ...own });

  // An empty feed that has arrived whole is an answer like any other: it empties the calendar.
  publish([]);
  expect([await update(), titles()]).toEqual([true, []]);
});

// mergeFeed keeps one event for each identity, so the three lessons must differ in theirs by the
// time they get there, while the two forms of maths must share one.
test('lessons that all have the same uid are all there, and a later form of one takes its place', async () => {
  await subscribe();
  const [monday, thursday] = ['16', '19'].map(day => ['SUMMARY:体育', `DTSTART:202506${day}T140000`]);
  const lessons = [monday, thursday, sportsDay].map((lines = []) => ['UID:timetable', ...lines]);
  publish([...lessons, maths, ['UID:maths', 'SEQUENCE:1', 'SUMMARY:高等数学', 'DTSTART:20250618T100000']]);
  // The second round merges the same feed with what the first has stored, where an identity that
  // is not stable could leave doubles.
  for (const _ of ['first', 'again']) {
    await update();
    expect(titles().toSorted()).toEqual(['体育', '体育', '运动会', '高等数学']);
  }
});

test('an unchanged feed writes nothing, wherever the user travels', async () => {
  await subscribe({ subscriptionReminderMode: 'cvDefault' });
  publish([maths, physics, sportsDay, reading, movedReading]);
  await update();
  expect(find('数学').reminders).toEqual([minutesBefore(10)]);
  device = await device.reopen();
  await start();
  const tokyo = resolveTimeZone('Asia/Tokyo');
  // The content that names an event without a UID holds times of its own zone, so the sports day
  // must be recognised in Tokyo too.
  if (tokyo) device.timeZone.set(tokyo);
  const before = stored();
  expect(await update()).toBe(true);
  expect(before).toHaveLength(5);
  // Compares the objects themselves: an equal copy written in the place of an event would fail as
  // well.
  expect(stored().every((event, index) => event === before[index])).toBe(true);
});

test('a feed that corrects the rules of its zone moves its events', async () => {
  await subscribe();
  for (const [offset, utc] of [
    ['+0100', '07:00'],
    ['+0200', '06:00'],
  ] as const) {
    // Both offsets are the same, so the zone has no change of clocks: 08:00 is 07:00 UTC at +0100
    // and 06:00 at +0200.
    const times = ['DTSTART:16010101T000000', `TZOFFSETFROM:${offset}`, `TZOFFSETTO:${offset}`];
    const zone = [
      'BEGIN:VTIMEZONE',
      'TZID:Werk',
      'BEGIN:STANDARD',
      ...times,
      'END:STANDARD',
      'END:VTIMEZONE',
    ];
    const feed = feedOf(['UID:a', 'SUMMARY:早班', 'DTSTART;TZID=Werk:20250619T080000']);
    // The text of the event is the same in both rounds. The definition of its zone is part of the
    // snapshot, and that alone makes the merge save it again.
    server.publish('/timetable.ics', feed.replace('BEGIN:VEVENT', [...zone, 'BEGIN:VEVENT'].join('\r\n')));
    await update();
    expect(find('早班').deviceStart()?.toUtc().toIso().slice(11, 16)).toBe(utc);
  }
});

// A problem is told when another try would not help, as with a 404. A broken connection may pass,
// and a feed that was cut throws no error: it saves what came, deletes nothing and counts as not
// done.
test.each<readonly [Manner, boolean, string[], problem: string]>([
  ['login', false, ['数学', '晨读', '晨读', '物理'], '日历内容解析失败，可能是格式错误或文件已损坏。'],
  ['broken', false, ['数学', '晨读', '晨读', '物理'], ''],
  [404, false, ['数学', '晨读', '晨读', '物理'], '无法找到链接所指向的日历文件（404）。'],
  ['cut', false, ['晨读', '晨读', '物理', '高等数学'], ''],
  ['whole', true, ['高等数学'], ''],
])(
  'after an answer such as %s nothing is missing that may still be there',
  async (manner, isDone, left, problem) => {
    await subscribe();
    publish([reading, maths, movedReading, physics]);
    await update();
    const isMissing = manner === 'whole';
    const first = [
      ['UID:maths', 'SUMMARY:高等数学', 'DTSTART:20250618T090000'],
      ...(isMissing ? [] : [reading]),
    ];
    // These stand last, where a cut feed may lose them.
    const second = isMissing ? [] : [movedReading, physics];
    publish([...first, ...second], manner);
    // A failed download rejects and a cut feed gives false; both count as not done.
    expect([await update().catch(() => false), titles().toSorted()]).toEqual([isDone, left]);
    const account = services.get(calendarAccountManagerKey).findAccount(calendar().accountId);
    const told = account && services.get(syncMarksKey).accountProblem(account);
    const lastDay = device.clock.today.date;
    expect(told).toEqual(problem ? { text: `日历「${calendar().name}」：${problem}`, lastDay } : null);
    // The daily lesson may arrive without its moved day. Its stored excluded dates are then kept,
    // or 07:30 would be back beside 16:30.
    if (!isMissing) expect(timesOn(19)).toEqual(['10:00', '16:30']);
  },
);

test('a day that the feed has moved is there once, however often it is read', async () => {
  await subscribe();
  publish([reading]);
  await update();
  expect(timesOn(19)).toEqual(['07:30']);
  // The moved day now stands before its series, so the result must not depend on the order in the
  // feed.
  publish([movedReading, reading]);
  for (const _ of ['once', 'again']) {
    await update();
    expect([timesOn(18), timesOn(19), timesOn(20)]).toEqual([['07:30'], ['16:30'], ['07:30']]);
  }
});

test.each<readonly [string, () => Promise<unknown>]>([
  ['is deleted', () => calendarDeleter(services).deleteCalendarCategory(id)],
  ['gets another address', () => change({ calendarUrl: `${server.url}/other.ics` })],
])('nothing comes into a calendar that %s while it is fetched', async (_, meanwhile) => {
  await subscribe();
  // The promise runs its function at once, so this already holds the resolver when it is called
  // below.
  let arrive = () => {};
  const arrival = new Promise<void>(resolve => {
    arrive = resolve;
  });
  device.http.on(`GET ${server.url}/*`, () => arrival.then(() => ({ body: feedOf(maths) })));
  // Not awaited yet: the calendar has to change while the answer is held back. Before storing,
  // apply looks the calendar up again and gives up if it is gone or has another address.
  const updating = updateCalendar(services, calendar());
  await meanwhile();
  arrive();
  await updating;
  expect([titles(), toast()]).toEqual([[], undefined]);
});

test('a calendar brings its own name', async () => {
  // The name is folded over two lines and has an escaped comma. Unfolding drops the line break and
  // one space, which joins 课表 directly to 3班.
  const named = feedOf(maths).replace('VERSION:2.0', 'VERSION:2.0\r\nX-WR-CALNAME:高一\\, 3班\r\n 课表');
  server.publish('/timetable.ics', named, 'gbk');
  const fetched = await services.get(calendarSubscriptionsKey).fetchEvents(`${server.url}/timetable.ics`, id);
  expect(fetched).toMatchObject({ name: '高一, 3班课表', isWhole: true });
});
