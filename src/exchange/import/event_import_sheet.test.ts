/*
 * Runs the import sheet against started services on a test device, from the events of a file to
 * what is stored and what the user is told. Most of the checks concern a file that comes again:
 * what is recognised, what is updated, and which changes made here survive. Some tests reopen the
 * device and start the services anew, to see what outlasts the running app.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { moveOccurrenceWithScope } from '../../events/operations/move_occurrence.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { editEventSeries } from '../../events/series/edit_event_series.ts';
import { specialEvent } from '../../events/special_days/fixtures/special_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { parseEventsCsv } from '../csv/event_csv.ts';
import { parseIcsText } from '../ics/read/read_ics.ts';
import { IcsWriter } from '../ics/write/ics_writer.ts';
import { withPlainRepeats } from '../ics/write/plain_repeats.ts';
import { EventImportSheetState } from './event_import_sheet.ts';
import { importMemoryKey } from './import_memory.ts';

const [work, family] = ['default_category_work', 'default_category_family'];
const january = (day: number, hour = 9) => DateTime.wall(2027, 1, day, hour);

/**
 * Both are replaced when a test reopens the device. The helpers below read them at each call, but
 * a manager that was fetched before belongs to the former services.
 */
let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: january(6) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/** The events as a file brings them: each time with ids of their own. */
const fileEvents = () =>
  ['甲', '乙', '丙'].map(
    (title, place) => new CalendarEvent({ title, icsUid: `${title}@file`, start: january(8, 9 + place) }),
  );

/**
 * Names the calendar by the last part of its id, so `default_category_work` reads as `work`.
 */
const stored = () =>
  services
    .get(eventManagerKey)
    .events.map(({ title, categoryId, start }) => `${title} ${start?.day} ${categoryId.split('_').at(-1)}`);
const toast = () => services.get(toastCenterKey).toast.value?.text;

test('what the preview shows is imported, and only what the calendar does not have yet', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  const hidden = calendars.allCalendarCategories.filter(({ id }) => id === family);
  // The chosen calendar is switched off in the app, yet the preview has to show its events.
  await calendars.updateCategoriesAndSync(hidden, category => category.copyWith({ isEnabled: false }));
  const sheet = new EventImportSheetState(services, fileEvents(), { categoryId: family, isFile: true });
  const { preview } = sheet;
  const shown = () => preview.get(agendaItemsKey).viewEntriesOfRange(january(1), january(31));
  const [first, second] = shown();
  // Filling the sheet goes through `replaceAll`, which does not count as a change by the user.
  // `isChanged` is set by edits in the preview, so closing an untouched sheet loses nothing.
  expect([shown().length, sheet.isChanged]).toEqual([3, false]);

  // This edit and the next go to the preview's own manager. They change what will be imported, not
  // what the calendar has stored.
  await preview.get(eventManagerKey).deleteEvent(first?.id ?? '');
  if (second) await moveOccurrenceWithScope(preview, second, { start: january(12) });
  sheet.retagEvents(work);
  expect(shown().map(({ title, start }) => `${title} ${start.day}`)).toEqual(['丙 8', '乙 12']);
  expect([await sheet.importEvents(), toast()]).toEqual([true, '已成功导入 2 条日程']);
  expect(stored().sort()).toEqual(['丙 8 work', '乙 12 work']);

  const again = new EventImportSheetState(services, fileEvents(), { categoryId: work, isFile: true });
  // 甲 was removed in the preview, so it was neither stored nor noted and is offered again. 乙 is
  // recognised although it was moved to the 12th, because the notes are taken from the file's
  // events and not from the edited ones.
  expect(again.events.map(({ title }) => title)).toEqual(['甲']);
  expect(again.notices).toEqual(['2 个日程在所选日历中已有，不再导入']);
  again.retagEvents(family);
  // What counts as already there depends on the chosen calendar. In the other one the file is new
  // as a whole.
  expect(again.events).toHaveLength(3);
});

test('a calendar that is deleted meanwhile takes nothing, and its events wait for another one', async () => {
  const sheet = new EventImportSheetState(services, fileEvents(), { categoryId: family });
  await calendarDeleter(services).deleteCalendarCategory(family);
  expect([await sheet.importEvents(), toast()]).toEqual([false, '这个日历已被删除，请选择其他日历']);
  // A refused import leaves the sheet as it was, and `isImporting` is reset in a `finally` block,
  // so the same sheet can be used for the next attempt.
  expect(sheet.preview.get(agendaItemsKey).viewEntriesOfRange(january(1), january(31))).toHaveLength(3);
  sheet.retagEvents(work);
  expect([await sheet.importEvents(), stored()]).toEqual([true, ['甲 8 work', '乙 8 work', '丙 8 work']]);
});

test('what was exported is known again, also a day that was moved alone', async () => {
  const events = services.get(eventManagerKey);
  const recurrence = new RecurrenceRule({ frequency: 'weekly' });
  await events.addEventList([
    new CalendarEvent({ title: '牙医', start: january(8) }),
    new CalendarEvent({ id: 'weekly', title: '例会', start: january(4), recurrence }),
  ]);
  // 18 January is the third day of the series that began on Monday the 4th. Moved alone to the
  // 19th, it becomes an event of its own, which makes three events in the exported file.
  const day = { seriesId: 'weekly', date: january(18), scope: 'single' } as const;
  await events.change(edit =>
    editEventSeries(edit, seriesNeedsOf(services), day, event =>
      event.copyWith({ start: january(19), end: january(19) }),
    ),
  );
  const file = parseIcsText(new IcsWriter(device.clock).writeCalendarOfEvents(events.events));
  // Without `isFile` the sheet has no notes to ask, so the three events must be recognised from
  // the stored ones alone.
  const sheet = new EventImportSheetState(services, file.events);
  expect([file.events.length, sheet.events]).toEqual([3, []]);
});

test('what a file has no names for is known by its title and times, and lunar days by their series', async () => {
  const events = services.get(eventManagerKey);
  const table =
    '标题,开始时间,结束时间,循环\n周会,2027-01-04 09:00,2027-01-04 10:00,每1周\n牙医,2027-01-08 09:00,,';
  const sheetOf = (rows: string) =>
    new EventImportSheetState(services, parseEventsCsv(rows).events, { categoryId: work });
  await sheetOf(table).importEvents();
  expect(stored().sort()).toEqual(['周会 4 work', '牙医 8 work']);
  // The first row has another time than the stored dentist event, so it is new. The second is the
  // day of the weekly series on the 11th and counts as known. The third has the stored title and
  // time but repeats, which makes it a different event.
  const others =
    '\n牙医,2027-01-08 10:00,,\n周会,2027-01-11 09:00,2027-01-11 10:00,\n牙医,2027-01-08 09:00,,每1周';
  expect(
    sheetOf(table + others).events.map(({ start, recurrence }) => [start?.hour, recurrence?.frequency]),
  ).toEqual([
    [10, undefined],
    [9, 'weekly'],
  ]);

  const birthday = specialEvent(
    'birthday',
    '1960-01-28',
    { isLunar: true, originYear: 1960 },
    { title: '妈妈' },
  );
  await events.addEvent(birthday.copyWith({ recurrence: new RecurrenceRule({ frequency: 'yearly' }) }));
  const days = { first: january(1).epochDay, last: DateTime.wall(2029).epochDay };
  const leaving = withPlainRepeats(events.events, days, services.get(recurrenceExpanderKey));
  const file = parseIcsText(new IcsWriter(device.clock).writeCalendarOfEvents(leaving));
  const sheet = new EventImportSheetState(services, file.events, { categoryId: birthday.categoryId });
  // The birthday accounts for two of the four events in the file, and both are known by the stored
  // lunar series. The other two are offered because the chosen calendar is the birthday's, and
  // they were imported into another one.
  expect([file.events.length, sheet.events.map(({ title }) => title)]).toEqual([4, ['周会', '牙医']]);
});

test('lessons that all have the same uid are not taken for one that has changed', async () => {
  // No lesson has a RECURRENCE-ID, so the uid alone would match any of the three. They have to be
  // told apart by their times, in the first import as well as when the file is opened again.
  const lessons = ['04', '06', '09'].map(day =>
    ['BEGIN:VEVENT', 'UID:timetable', 'SUMMARY:体育', `DTSTART:202701${day}T140000`, 'END:VEVENT'].join('\n'),
  );
  const { events } = parseIcsText(['BEGIN:VCALENDAR', ...lessons, 'END:VCALENDAR'].join('\n'));
  const open = () => new EventImportSheetState(services, events, { categoryId: work, isFile: true });
  await open().importEvents();
  expect([stored().sort(), open().events]).toEqual([['体育 4 work', '体育 6 work', '体育 9 work'], []]);
});

test('a later file moves a day of the series that is there already, and the day is not there twice', async () => {
  const file = (...changed: readonly string[]) => {
    // 21:00 on the 4th in New York is 02:00 UTC on the 5th, which is the zero point of `hours`
    // below.
    const lines = ['SUMMARY:越洋例会', 'UID:sea', 'DTSTART;TZID=America/New_York:20270104T210000'];
    const events = [[...lines, 'RRULE:FREQ=WEEKLY;COUNT=3'], ...(changed.length > 0 ? [changed] : [])];
    return events.map(event => ['BEGIN:VEVENT', ...event, 'END:VEVENT'].join('\n')).join('\n');
  };
  const open = (text: string) =>
    new EventImportSheetState(services, parseIcsText(text).events, { categoryId: work, isFile: true });
  const importText = (text: string) => open(text).importEvents();
  await importText(file());
  // The RECURRENCE-ID names the second day, 21:00 on the 11th in New York, by its UTC time. The
  // new start is two days later, so that day lies 9 instead of 7 days after the first.
  const moved = ['RECURRENCE-ID:20270112T020000Z', 'DTSTART;TZID=America/New_York:20270113T210000'];
  const later = file('SUMMARY:越洋例会', 'UID:sea', ...moved);
  // The second import of the same text finds nothing to do and returns false. The two calls must
  // run one after the other for this.
  expect([await importText(later), await importText(later)]).toEqual([true, false]);
  const first = DateTime.utc(2027, 1, 5, 2).instant;
  const hours = () => {
    const shown = services.get(agendaItemsKey).viewEntriesOfRange(january(1), january(31));
    return shown.map(({ start }) => (start.instant - first) / 3_600_000);
  };
  expect(hours()).toEqual([0, 9 * 24, 14 * 24]);

  // A file that moves the whole series takes the changed day back.
  const last = file().replace('T21', 'T22');
  // This file no longer mentions the moved day. `withDaysLikeSeries` adds it with the series' own
  // time, so the stored day is updated to 7 days and 1 hour instead of staying at 9 days.
  expect([await importText(last), await importText(last)]).toEqual([true, false]);
  expect(hours()).toEqual([1, 7 * 24 + 1, 14 * 24 + 1]);

  // Where a day was changed alone here, only that stays.
  const events = services.get(eventManagerKey);
  const seriesId = events.events.find(({ recurrence }) => recurrence)?.id ?? '';
  const day = { seriesId, date: january(18), scope: 'single' } as const;
  await events.change(edit =>
    editEventSeries(edit, seriesNeedsOf(services), day, event => event.copyWith({ location: '三楼' })),
  );
  const { events: offered, notices } = open(last);
  expect([offered, notices]).toEqual([[], [expect.stringContaining('已有，不再导入')]]);
  expect(await importText(file().replace('T21', 'T23'))).toBe(true);
  // The times and the place are separate parts of an event. The day with its own place therefore
  // takes the later hour like the others, and still keeps the place.
  expect(hours()).toEqual([2, 7 * 24 + 2, 14 * 24 + 2]);
  expect(events.events.filter(({ location }) => location === '三楼')).toHaveLength(1);
});

test('what a series has given away here stays as it is, whatever a later file says of these days', async () => {
  // Five weeks from 4 January: the 4th, 11th, 18th, 25th and 1 February. Four of them lie in the
  // range that is counted below. Each day in `moved` goes from 9:00 to 19:00.
  const file = (...moved: readonly string[]) =>
    [
      ['RRULE:FREQ=WEEKLY;COUNT=5', 'DTSTART:20270104T090000'],
      ...moved.map(day => [`RECURRENCE-ID:${day}T090000`, `DTSTART:${day}T190000`]),
    ]
      .map(lines => ['BEGIN:VEVENT', 'UID:class', 'SUMMARY:游泳课', ...lines, 'END:VEVENT'].join('\n'))
      .join('\n');
  const open = (text: string) =>
    new EventImportSheetState(services, parseIcsText(text).events, { categoryId: work, isFile: true });
  await open(file('20270125')).importEvents();
  const events = services.get(eventManagerKey);
  const seriesId = events.events.find(({ recurrence }) => recurrence)?.id ?? '';
  await events.change(edit =>
    editEventSeries(edit, seriesNeedsOf(services), { seriesId, date: january(18), scope: 'future' }, event =>
      event.copyWith({ title: '游泳', start: january(18, 10), end: january(18, 11) }),
    ),
  );
  const shown = () => services.get(agendaItemsKey).viewEntriesOfRange(january(1), january(31)).length;
  expect(shown()).toBe(4);
  // The 18th and the 25th are no longer days of the file's series here. Neither text may bring
  // them back beside the split-off ones, which would raise the count above 4.
  for (const text of [file('20270125'), file('20270118', '20270125')]) {
    expect([await open(text).importEvents(), shown()]).toEqual([false, 4]);
  }
  // The 11th still belongs to the original series, so its change is taken. It replaces that day,
  // and the count stays at 4.
  expect(await open(file('20270111', '20270125')).importEvents()).toBe(true);
  expect(shown()).toBe(4);
});

test('a file that comes again brings what has changed in it, and takes back nothing that was done here', async () => {
  const file = (hours: Readonly<Record<string, number>>) =>
    Object.entries(hours).map(
      ([title, hour]) => new CalendarEvent({ title, icsUid: `${title}@file`, start: january(8, hour) }),
    );
  const open = (events: readonly CalendarEvent[]) =>
    new EventImportSheetState(services, events, { categoryId: work, isFile: true });
  // Each title says what happens to its event before the file comes again: unchanged, rescheduled,
  // starred, changed by the user, moved to another calendar, moved and rescheduled, deleted.
  const first = { 同: 8, 改期: 9, 加星: 10, 自己改过: 11, 移走: 12, 移走并改期: 13, 删除: 14 };
  await open(file(first)).importEvents();
  const events = services.get(eventManagerKey);
  const idOf = (title: string) => events.events.find(event => event.title === title)?.id ?? '';
  await events.saveEvent(idOf('加星'), event => event.copyWith({ star: true }));
  await events.saveEvent(idOf('自己改过'), event => event.copyWith({ start: january(9), end: january(9) }));
  for (const title of ['移走', '移走并改期']) {
    await events.saveEvent(idOf(title), event => event.copyWith({ categoryId: family }));
  }
  await events.deleteEvent(idOf('删除'));
  const before = stored();
  device = await device.reopen();
  services = await startServices(device);
  // The sheet asks the notes synchronously in its constructor, so they have to be loaded before
  // one is opened.
  await services.get(importMemoryKey).load();

  // With no calendar asked for, the sheet chooses the one that this file went into before.
  expect(new EventImportSheetState(services, file(first), { isFile: true }).categoryId).toBe(work);
  const later = { ...first, 改期: 19, 加星: 19, 自己改过: 19, 移走并改期: 19, 新: 15 };
  const sheet = open(file(later));
  expect(sheet.events.map(({ title }) => title)).toEqual(['改期', '加星', '移走并改期', '新']);
  // The updates are 改期, 加星 and 移走并改期: a star or another calendar here does not stand against a new
  // time in the file. 自己改过 has its time changed on both sides, so it stays as the user has it and
  // appears in the last notice, not among the known ones.
  expect(sheet.notices).toEqual([
    '其中 3 个是更新：文件里有变化，会改好已有的日程',
    '1 个日程在所选日历中已有，不再导入',
    '1 个日程已移到其他日历，不再导入',
    '1 个日程在这里已删除，不再导入',
    '「自己改过」的时间在文件里和这里都改过，保留你改的',
  ]);
  // Of the four events shown, 新 is added and the other three change stored ones.
  expect([await sheet.importEvents(), toast()]).toEqual([true, '已成功导入 1 条日程，更新 3 条']);
  const hours = () =>
    services
      .get(eventManagerKey)
      .events.map(({ title, start, categoryId, star }) =>
        [title, start?.hour, categoryId === family ? 'family' : 'work', star ? '★' : ''].join(' ').trim(),
      )
      .sort();
  expect(hours()).toEqual(
    [
      ...['同 8 work', '改期 19 work', '加星 19 work ★', '自己改过 9 work'],
      ...['移走 12 family', '移走并改期 19 family', '新 15 work'],
    ].sort(),
  );
  expect(open(file(later)).events).toEqual([]);

  // The toast's action does not return its promise, so the outcome has to be waited for. The
  // events are taken back first and the notes after them, which is why there are two waits.
  services.get(toastCenterKey).toast.value?.action?.run();
  await vi.waitFor(() => expect(stored().sort()).toEqual([...before].sort()));
  await vi.waitFor(() => expect(open(file(later)).events).toHaveLength(4));
  // This version says 7:00 but is dated before the one that is imported next, so it must not undo
  // that one.
  const older = file({ 改期: 7 }).map(event => event.copyWith({ updatedAt: january(1) }));
  await open(file({ 改期: 19 }).map(event => event.copyWith({ updatedAt: january(2) }))).importEvents();
  expect(open(older).events).toEqual([]);
  const withDeleted = open(file(first));
  withDeleted.bringDeleted();
  // 改期 is stored with 19:00 by now and this file says 9:00 without a date of its own, so it is
  // offered as an update. 删除 is there because deleted events were asked for.
  expect(withDeleted.events.map(({ title }) => title)).toEqual(['改期', '删除']);
});

test('a computer that has never read the file takes up a later one, part by part', async () => {
  const file = (fields: Partial<Record<string, Partial<ConstructorParameters<typeof CalendarEvent>[0]>>>) =>
    ['周会', '面试', '体检'].map(
      title => new CalendarEvent({ title, icsUid: title, start: january(8, 9), ...fields[title] }),
    );
  const open = (events: readonly CalendarEvent[]) =>
    new EventImportSheetState(services, events, { isFile: true });
  await new EventImportSheetState(services, file({}), { categoryId: work, isFile: true }).importEvents();
  const { events } = services.get(eventManagerKey);
  for (const { id } of events) {
    await services.get(eventManagerKey).saveEvent(id, event => event.copyWith({ location: '三楼' }));
  }
  // The other computer knows the imported events, but not what this one has noted.
  device = await device.reopen();
  // The notes are not loaded here, unlike in the test before. The calendar is then found by
  // counting the stored events that carry a file mark and match a name in the file.
  services = await startServices(device);
  // 周会 has a new time, which nobody touched here. 面试 has a new time and also a new place, while
  // its place was changed here as well. 体检 is as it was and counts as known.
  const later = file({ 周会: { start: january(9, 10) }, 面试: { start: january(9, 10), location: '东门' } });
  const sheet = open(later);
  expect([sheet.categoryId, sheet.events.map(({ title }) => title), sheet.notices]).toEqual([
    work,
    ['周会', '面试'],
    [
      expect.stringContaining('其中 2 个是更新'),
      expect.any(String),
      expect.stringContaining('「面试」的地点'),
    ],
  ]);
  await sheet.importEvents();
  const shown = () =>
    services
      .get(eventManagerKey)
      .events.map(({ title, start, location }) => `${title} ${start?.day} ${location}`);
  // 面试 takes the undisputed part, its time, and keeps the user's place.
  expect(shown().sort()).toEqual(['体检 8 三楼', '周会 9 三楼', '面试 9 三楼']);
  expect(open(later).events).toEqual([]);

  const last = open(file({ 面试: { start: january(9, 10), location: '西门' } }));
  // Turns the disputed parts into changes, so the file's place now replaces the user's.
  last.takeFromFile();
  await last.importEvents();
  expect(shown()).toContain('面试 9 西门');
});

test('an import that fails stores nothing, says so, and can be repeated', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Gives new events one usual reminder, which the last check of this test counts.
  services.get(appSettingsKey).change({ formReminderMode: '30' });
  const file = new Sqlite(join(device.dataFolder, 'events.db'));
  // A second connection makes the insert of the third event fail. That nothing is stored
  // afterwards shows that the import is kept as a whole or not at all.
  file.exec(
    `CREATE TRIGGER full BEFORE INSERT ON events WHEN NEW.title = '丙' BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  const sheet = new EventImportSheetState(services, fileEvents(), { isFile: true });
  sheet.chooseReminders('cvDefault');
  expect([await sheet.importEvents(), toast(), stored()]).toEqual([false, '导入失败，请稍后重试。', []]);

  file.exec('DROP TRIGGER full');
  file.close();
  // The first call sets `isImporting` before it first waits, so the second returns false at once
  // and the events are not stored twice.
  expect(await Promise.all([sheet.importEvents(), sheet.importEvents()])).toEqual([true, false]);
  device = await device.reopen();
  services = await startServices(device);
  // Read after reopening, so this is what reached the disk. No calendar was given, so the events
  // are in the default one, whose id ends in `none`.
  expect(stored().sort()).toEqual(['丙 8 none', '乙 8 none', '甲 8 none']);
  const reminders = services.get(eventManagerKey).events.map(event => event.reminders?.length);
  expect(reminders).toEqual([1, 1, 1]);
});
