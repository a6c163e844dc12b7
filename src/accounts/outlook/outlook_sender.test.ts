/*
 * Runs the app against a test server that plays Outlook, and compares what the server holds with
 * what the app shows. A typical test puts events on the server, links the account, changes
 * something on either side, waits for `app.sent()` and reads the server's news with
 * `app.update()`. The order of these two matters: an update before the sending shows how news and
 * an unsent edit get along, one after it shows what comes back. `server.mannerOf` chooses the
 * answer to a request, which is how lost answers and refusals are staged. `app` is shared, but
 * started anew before each test and disposed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { at, OutlookApp } from '../../../tests/harness/outlook_app.ts';
import type { GraphRecurrence } from '../../../tests/servers/graph_days.ts';
import type { Manner } from '../../../tests/servers/stand_in.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { changeAllDays, singleDaysOf } from '../../events/operations/single_day_series.ts';
import { deleteFromEventSeries, editEventSeries } from '../../events/series/edit_event_series.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { reauthorizeAccount } from '../ui/link_account.ts';
import { eventFromGraph } from './graph_event.ts';

let app: OutlookApp;

beforeEach(async () => {
  app = await OutlookApp.start();
});
afterEach(async () => {
  // Whatever a test does, neither tokens nor titles may get into the log. The pattern knows 例会 and
  // 牙医 alone; other titles are not looked for.
  expect(app.logged.join('\n')).not.toMatch(/access-|refresh-|例会|牙医/);
  await app[Symbol.asyncDispose]();
});

/**
 * The guests and the formatted notes are there to be left alone: an edit of a title or a time must
 * not send them back, so the tests expect them on the server exactly as written here.
 */
const guests = [{ type: 'required', emailAddress: { address: 'li@example.com' } }];
const notes = { contentType: 'html', content: '<p>带<b>电脑</b></p><div id="join">加入会议</div>' };
const meeting = { subject: '例会', ...at('18T09:00', '18T10:00'), attendees: guests, body: notes };
/**
 * Eight days, from 18 to 25 June 2025. The lists of dates in the tests below count on this.
 */
const daily = {
  ...meeting,
  recurrence: {
    pattern: { type: 'daily', interval: 1 },
    range: { type: 'numbered', startDate: '2025-06-18', numberOfOccurrences: 8 },
  },
};
/**
 * Has no `remoteId`, so Outlook has not confirmed it yet. The id `new` is what the tests delete
 * and send by, and the 19th is where the `19` in their expectations comes from.
 */
const dentist = (changes: Partial<CalendarEvent> = {}) =>
  new CalendarEvent({
    id: 'new',
    categoryId: 'work',
    title: '牙医',
    start: DateTime.wall(2025, 6, 19, 9),
    end: DateTime.wall(2025, 6, 19, 10),
    ...changes,
  });
/** The events as Outlook has them, whatever has become of them. */
const there = () =>
  app.server
    .list()
    .map(({ subject, start }) => `${(start as { dateTime: string }).dateTime.slice(8, 10)} ${subject}`)
    .sort();

test('an edit tells only what has changed, and what others have changed meanwhile stays', async () => {
  const { server } = app;
  const id = server.put(meeting);
  await app.link();
  await app.change('例会', { title: '周会' });
  // The server's event changes while the new title is still unsent. The location must survive the
  // sending, which it does because the PATCH holds nothing but what differs.
  server.change(id, { location: { displayName: '三楼' } });
  await app.update();
  await app.sent();
  expect(server.find('周会')).toMatchObject({ attendees: guests, body: notes });
  await app.update();
  expect(app.find('周会').location).toBe('三楼');

  let isMet = false;
  server.mannerOf = target => {
    // The event changes just as the first PATCH arrives, so the etag sent along is out of date and
    // the edit has to start again from the newer event. `isMet` limits this to one time; a change
    // at every PATCH would make each new tag stale as well.
    if (!isMet && target.startsWith('PATCH')) {
      isMet = true;
      server.change(id, { ...at('18T11:00', '18T12:00') });
    }
    return 'pass';
  };
  await app.change('周会', { location: '四楼' });
  await app.sent();
  await app.update();
  // Both edits have arrived: the hours that were set on the server and the location that was set
  // here.
  expect([app.shown, app.find('周会').location]).toEqual([['周会 18T11:00 18T12:00'], '四楼']);
});

// The columns are the name of the case, what happens between the lost answer and the next attempt,
// and what the server must hold in the end.
test.each<[string, then: () => Promise<unknown>, left: readonly string[]]>([
  ['sent again', async () => {}, ['19 牙医']],
  ['edited meanwhile', () => app.change('牙医', { title: '眼科' }), ['19 眼科']],
  ['deleted meanwhile', () => app.events.deleteEvent('new'), []],
  ['fetched meanwhile', () => app.update(), ['19 牙医']],
  ['after a restart', () => app.restart(), ['19 牙医']],
])('a new event whose answer was lost is never there twice: %s', async (_, then, left) => {
  const { server } = app;
  await app.link();
  // With `lost` the server carries out the POST, but the app does not hear of it and must take the
  // event for unsent.
  server.mannerOf = target => (target.startsWith('POST') ? 'lost' : 'pass');
  await app.events.addEvent(dentist());
  app.find('牙医');
  await app.queue.persistAndProcess();
  // The event has to be on the server before `then` runs, otherwise the cases would test an
  // ordinary first sending.
  await vi.waitFor(() => expect(there()).toHaveLength(1));
  await then();
  expect(app.events.events.length).toBeLessThan(2);
  server.mannerOf = () => 'pass';
  await app.sent();
  expect(there()).toEqual(left);
  await app.update();
  expect(app.events.events).toHaveLength(left.length);
});

test('what is gone there needs no deletion, and stays away when it was edited here', async () => {
  const { server } = app;
  const ids = [server.put(meeting), server.put({ ...meeting, subject: '体检' })];
  await app.link();
  // Both events vanish at Outlook before the app hears of it. The deletion of 体检 then counts as
  // done, while the edited 例会 is kept here outside the calendar and is not created there again.
  for (const id of ids) server.delete(id);
  await app.events.deleteEvent(app.find('体检').id);
  await app.change('例会', { title: '周会' });
  await app.sent();
  await app.update();
  expect([there(), app.events.events.map(({ title, categoryId }) => [title, categoryId])]).toEqual([
    [],
    [['周会', 'default_category_none']],
  ]);
});

test('a series of which somebody has cancelled a day meanwhile is deleted all the same', async () => {
  const { server } = app;
  const id = server.put(daily);
  await app.link();
  // Changes the series after the app has read it. Deletions go out without an etag, so this newer
  // version does not hold them up.
  server.delete(id, '2025-06-20');
  await app.events.deleteEvent(app.find('例会').id);
  await app.sent();
  expect(there()).toEqual([]);
});

test('other notes leave an online meeting what its guests need to join', async () => {
  const { server } = app;
  // The row of underscores opens the block with the join link. It must come through letter by
  // letter, though the app sends notes that were edited as plain text.
  const join = `<div><span>${'_'.repeat(80)}</span></div><div><a href="https://example.com/join">加入会议</a></div>`;
  const body = { contentType: 'html', content: `<html><body>带电脑${join}</body></html>` };
  server.put({ ...meeting, isOnlineMeeting: true, body });
  await app.link();
  const description = app.find('例会').description?.replace('电脑', '纸\n& 笔') ?? null;
  await app.change('例会', { description });
  await app.sent();
  // What stood before the block is replaced by one `div` for each line of the new notes, with `&`
  // escaped.
  const content = `<html><body><div>带纸</div><div>&amp; 笔</div>${join}</body></html>`;
  expect(server.find('例会').body).toEqual({ contentType: 'html', content });
});

test('days off keep their last day', async () => {
  const { server } = app;
  server.put({ subject: '出差', ...at('08', '11') });
  await app.link();
  await app.change('出差', { end: DateTime.wall(2025, 6, 11) });
  await app.sent();
  // Graph ends whole days at the midnight after the last one, the app on the last day itself. So
  // the 11th goes out as midnight of the 12th, and must come back as the 11th.
  expect(server.find('出差')).toMatchObject({ end: { dateTime: '2025-06-12T00:00:00.0000000' } });
  await app.update();
  expect(app.shown).toEqual(['出差 08 11']);
});

test.each<[Manner, string | RegExp]>([
  [403, /^Outlook接口错误: 403/],
  [401, 'Outlook授权过期'],
])('a refusal with %s is told', async (manner, text) => {
  const { server } = app;
  await app.link();
  // Refuses the calls to Graph alone. A POST to another path, as OAuth uses to renew a token,
  // still passes.
  server.mannerOf = target => (target.startsWith('POST /v1.0') ? manner : 'pass');
  await app.events.addEvent(dentist());
  const { OutlookSender } = await import('./outlook_sender.ts');
  // Calls the sender directly and not through the queue, since the result itself is looked at
  // here.
  const result = await new OutlookSender(app.services).send({
    entityType: 'event',
    id: 'new',
    operation: 'create',
    record: dentist(),
    previous: null,
    remoteId: '',
    categoryId: 'work',
    firstCreate: null,
    noteCreate: async () => {},
  });
  // A plain string matches as a part of the text, so the case for 401 also accepts the longer
  // message about a token that could not be renewed.
  expect(result).toMatchObject({ isSent: false, code: manner, text: expect.stringMatching(text) });
});

test('what an ended permission has held up arrives once the user signs in again', async () => {
  const { server } = app;
  server.put(meeting);
  await app.link();
  server.endPermission();
  await app.change('例会', { title: '周会' });
  await app.queue.persistAndProcess();
  // Waits until the queue has given up. Signing in earlier would leave open whether the change was
  // taken up again or had merely not been tried yet.
  await vi.waitFor(() => expect(app.logged.join()).toContain('non-retry stop'));
  await reauthorizeAccount(app.services, app.account, 'outlook');
  await app.sent();
  expect(there()).toEqual(['18 周会']);
});

/**
 * Changes a series, or deletes from it when `edit` is null: the given day, the days from it on, or
 * the whole, as `scope` says. The series is found by the title it has at that moment, so after a
 * renaming the new title is needed.
 */
const inSeries = (
  title: string,
  day: string,
  scope: SeriesScope,
  edit: ((event: CalendarEvent) => CalendarEvent) | null,
) =>
  app.events.change(change => {
    const needs = seriesNeedsOf(app.services);
    const date = DateTime.parse(`2025-06-${day}`) as DateTime;
    const part = { seriesId: app.find(title).id, date, scope };
    return edit ? editEventSeries(change, needs, part, edit) : deleteFromEventSeries(change, needs, part);
  });
/**
 * Sets the hours and, if `day` is given, the day of the month, but leaves the minutes. `hours(11,
 * 12, 27)` moves a day of the series to the 27th from 11 to 12.
 */
const hours = (from: number, to: number, day?: number) => (event: CalendarEvent) =>
  event.copyWith({
    start: event.start?.with({ hour: from, ...(day && { day }) }),
    end: event.end?.with({ hour: to, ...(day && { day }) }),
  });
/**
 * Puts no zero in front, so the days must have two digits.
 */
const dates = (...days: readonly number[]) => days.map(day => `2025-06-${day}`);

test('days of a series are changed, moved and deleted alone', async () => {
  const { server } = app;
  server.put(daily);
  await app.link();
  await inSeries('例会', '20', 'single', null);
  await inSeries('例会', '21', 'single', event => hours(11, 12)(event).copyWith({ title: '改期' }));
  await app.sent();
  // The usual dates are those neither cancelled nor changed: of 18 to 25 the cancelled 20th and
  // the changed 21st are missing.
  expect(server.usualDates('例会')).toEqual(dates(18, 19, 22, 23, 24, 25));
  expect(server.find('改期')).toMatchObject({ type: 'exception', attendees: guests, body: notes });
  await app.update();
  // The app leaves a changed day out of its series as it does a cancelled one, and shows it as an
  // event beside it. Hence `without 20,21`, though only the 20th is really gone.
  const shown = ['例会 18T09:00 18T10:00 without 20,21', '改期 21T11:00 21T12:00'];
  expect(app.shown).toEqual(shown);

  // With another time of the series, Outlook forgets its changed and cancelled days.
  await inSeries('例会', '18', 'all', hours(14, 15));
  await app.sent();
  expect(server.usualDates('例会')).toEqual(dates(18, 19, 22, 23, 24, 25));
  await app.update();
  expect(app.shown).toEqual(['例会 18T14:00 18T15:00 without 20,21', '改期 21T11:00 21T12:00']);

  // Deleting a changed day cancels it. The 21st must not return as a usual day, so the dates are
  // the same as before.
  await app.events.deleteEvent(app.find('改期').id);
  await app.sent();
  expect(server.usualDates('例会')).toEqual(dates(18, 19, 22, 23, 24, 25));
  expect(there()).toEqual(['18 例会']);
});

test('a day goes beyond the next one, and is an event of its own there', async () => {
  const { server } = app;
  server.put(daily);
  await app.link();
  // Moves the 20th past the 21st to 25th. Outlook refuses that for a day of a series, so the day
  // is cancelled there and created as a single event that takes the guests along.
  await inSeries('例会', '20', 'single', event => hours(11, 12, 27)(event).copyWith({ title: '改期' }));
  await app.sent();
  expect(server.find('改期')).toMatchObject({ type: 'singleInstance', attendees: guests });
  expect(server.usualDates('例会')).toEqual(dates(18, 19, 21, 22, 23, 24, 25));
  await app.update();
  expect(app.shown).toEqual(['例会 18T09:00 18T10:00 without 20', '改期 27T11:00 27T12:00']);
});

test('a series that is shown day by day is renamed and deleted as a whole', async () => {
  const { server } = app;
  // The app has no rule for the last Monday or Tuesday of a month, so it shows the days of this
  // series one by one.
  const pattern = { type: 'relativeMonthly', interval: 1, index: 'last', daysOfWeek: ['monday', 'tuesday'] };
  const range = { type: 'noEnd', startDate: '2025-06-30' };
  server.put({ ...meeting, ...at('30T09:00', '30T10:00'), recurrence: { pattern, range } });
  await app.link();
  const allDays = () => singleDaysOf(app.services, app.events.events[0] ?? new CalendarEvent({}));
  expect(allDays().length).toBeGreaterThan(10);
  await changeAllDays(app.services, allDays(), { title: '月会' });
  await app.sent();
  // One series is still all that the server has: the new title went to the series and not to each
  // of its days.
  expect(server.list()).toMatchObject([{ subject: '月会', recurrence: { pattern }, attendees: guests }]);
  await app.update();
  expect(new Set(app.events.events.map(({ title }) => title))).toEqual(new Set(['月会']));

  await changeAllDays(app.services, allDays(), null);
  // Reads the server while the deletion is still unsent: the days are still there, but must not
  // come back here.
  await app.update();
  expect(app.events.events).toEqual([]);
  await app.sent();
  await app.update();
  expect([server.list(), app.events.events]).toEqual([[], []]);
});

test('a series is split with its guests, and the days that were changed after that', async () => {
  const { server } = app;
  server.put(daily);
  await app.link();
  await inSeries('例会', '20', 'single', null);
  await inSeries('例会', '23', 'single', event => event.copyWith({ title: '改期' }));
  await inSeries('例会', '24', 'single', null);
  await app.sent();
  await app.update();
  await inSeries('例会', '22', 'future', event => event.copyWith({ title: '新例会' }));
  await app.sent();
  // The eight days without the 20th fall apart at the 22nd: 18, 19 and 21 stay in the old series,
  // 22 to 25 go to the new one. There the 23rd is a changed day and the 24th is cancelled, which
  // leaves 22 and 25 as usual dates.
  const shown = [
    '例会 18T09:00 18T10:00 without 20',
    '改期 23T09:00 23T10:00',
    '新例会 22T09:00 22T10:00 without 23,24',
  ];
  const state = () => [app.shown, server.usualDates('例会'), server.usualDates('新例会'), there()];
  const expected = [shown, dates(18, 19, 21), dates(22, 25), ['18 例会', '22 新例会', '23 改期']];
  expect(state()).toEqual(expected);
  expect(server.find('新例会')).toMatchObject({ attendees: guests, body: notes });
  await app.update();
  // The same again after reading: first the app showed its own reckoning, now it shows what it
  // made of the server's events.
  expect(state()).toEqual(expected);

  await inSeries('新例会', '22', 'all', null);
  await app.sent();
  await app.update();
  // The changed 23rd belongs to the new series since the split and goes with it.
  expect([app.shown, there()]).toEqual([[shown[0]], ['18 例会']]);
});

test('how an event repeats comes back as it was sent', async () => {
  await app.link();
  // A Wednesday, and the third one of June 2025, so that the first day fits all the rules below.
  const start = DateTime.wall(2025, 6, 18, 9);
  const rules = [
    { frequency: 'daily', interval: 3, count: 5 },
    { frequency: 'weekly', byWeekdays: ['we', 'fr'], until: DateTime.wall(2025, 7, 18) },
    { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [18] } },
    { frequency: 'monthly', monthlyType: { type: 'MonthlyWeekday', weekNumber: 3, weekday: 'we' } },
    {
      frequency: 'yearly',
      byMonths: ['jun'],
      monthlyType: { type: 'MonthlyWeekday', weekNumber: 3, weekday: 'we' },
    },
  ] as const;
  for (const [at, rule] of rules.entries()) {
    const recurrence = new RecurrenceRule(rule);
    await app.events.addEvent(dentist({ id: `${at}`, title: `${at}`, start, end: start, recurrence }));
  }
  await app.sent();
  const read = rules.map((_, at) => eventFromGraph(new CalendarEvent({}), app.server.find(`${at}`)));
  // Compares the given fields alone; whatever else a rule read from Graph carries does not matter.
  expect(read.map(event => event?.recurrence)).toEqual(rules.map(rule => expect.objectContaining(rule)));
});

test('what the server refuses holds up none of its news, and arrives over them', async () => {
  const { server } = app;
  const id = server.put(meeting);
  await app.link();
  server.mannerOf = target => (/^(?:PUT|PATCH)/.test(target) ? 400 : 'pass');
  await app.change('例会', { location: '三楼' });
  await app.refused();
  server.change(id, { subject: '周会' });
  // The news brings the new title, while the refused location stays on top of it and is still
  // waiting to be sent.
  await app.update();
  expect(app.find('周会').location).toBe('三楼');
  server.mannerOf = () => 'pass';
  await app.sent();
  expect(server.find('周会')).toMatchObject({
    location: { displayName: '三楼' },
  });
});

test('each 18th that is put off by a day becomes each 19th', async () => {
  const { server } = app;
  const on = (day: number) => ({
    start: DateTime.wall(2025, 6, day, 9),
    end: DateTime.wall(2025, 6, day, 10),
  });
  const dayThere = () => (server.find('牙医').recurrence as GraphRecurrence).pattern.dayOfMonth;
  await app.link();
  await app.events.addEvent(dentist({ ...on(18), recurrence: new RecurrenceRule({ frequency: 'monthly' }) }));
  await app.sent();
  expect(dayThere()).toBe(18);
  // The rule names no day and stays as it is; only start and end move. Graph keeps the day of the
  // month in the pattern, so the pattern has to be sent along with the new start.
  await app.change('牙医', on(19));
  await app.sent();
  expect(dayThere()).toBe(19);
});
