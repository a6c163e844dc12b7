/*
 * Checks how an event is built, stored, read back and shown. Most tests start from one shared
 * event, `meeting`, and derive variants with `copyWith`, which returns a new event, so no test
 * changes it for the next. The device's zone is fixed to Asia/Shanghai around each test, because
 * the times given to the assistant depend on it. Rows are imitated by a helper that flattens the
 * event's map to the values a database column can hold.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from './calendar_event.ts';
import { EventReminder, ReminderTrigger } from './event_reminder.ts';

/**
 * Read while the module loads, before a hook has changed the zone, so that the old one can be put
 * back after each test.
 */
const initialZone = deviceTimeZone();
beforeEach(() => setDeviceTimeZone(findZone('Asia/Shanghai') as ZoneRules));
afterEach(() => setDeviceTimeZone(initialZone));

const reminder = new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) });

/** An event with every stored field set. */
const meeting = new CalendarEvent({
  id: 'a1',
  categoryId: 'work',
  title: '例会',
  description: '第三季度',
  location: '三楼',
  start: DateTime.wall(2026, 3, 2, 9),
  startTimezone: 'America/New_York',
  startTimezoneDefinition: 'BEGIN:VTIMEZONE',
  end: DateTime.wall(2026, 3, 2, 16),
  endTimezone: 'Europe/Paris',
  endTimezoneDefinition: 'BEGIN:VTIMEZONE',
  recurrence: new RecurrenceRule({ frequency: 'weekly' }),
  exDates: [DateTime.wall(2026, 3, 9, 9)],
  reminders: [reminder],
  color: 0xff2196f3,
  specialData: new SpecialDateData({ type: 'countdown' }),
  star: true,
  icsUid: 'uid',
  etag: '"1"',
  recurrenceId: '20260302',
  recurrenceIdDate: DateTime.wall(2026, 3, 2),
  googleSyncedRecurrenceFingerprint: 'f',
  hasLocalReminderOverride: true,
  needsCloudSync: true,
  remoteId: '77',
  createdAt: DateTime.wall(2026, 1, 1),
  updatedAt: DateTime.wall(2026, 1, 2),
  deletedAt: DateTime.wall(2026, 1, 3),
  syncStatus: 'failed',
  syncRetryCount: 2,
  lastSyncAttempt: DateTime.wall(2026, 1, 4),
  syncError: 'offline',
});

/** The event's row as SQLite gives it back. */
function asRow(event: CalendarEvent): Record<string, unknown> {
  // Of the item's columns only `exDates` is still an array here; `recurrence`, `reminders` and
  // `specialData` are JSON text already. Flags become 0 or 1.
  const bound = ([column, value]: [string, unknown]) => [
    column,
    typeof value === 'boolean' ? Number(value) : Array.isArray(value) ? JSON.stringify(value) : value,
  ];
  return Object.fromEntries(Object.entries(event.toDbMap()).map(bound));
}

test('an event comes back from its row, from its map and from the text of it', () => {
  expect(CalendarEvent.fromJson(asRow(meeting))).toEqual(meeting);
  // Here flags stay booleans and `exDates` stays an array, so the reader must take both this form
  // and that of a row.
  expect(CalendarEvent.fromJson(JSON.parse(JSON.stringify(meeting.toDbMap())))).toEqual(meeting);
});

test('what is cleared is written as null, so that it stays cleared', () => {
  const cleared = { description: null, location: null, recurrence: null, exDates: null, color: null };
  // Null clears a field, whereas undefined leaves it: the title is still there in the expected
  // map.
  const copy = meeting.copyWith({ ...cleared, reminders: null, specialData: null, title: undefined });
  expect(copy.toDbMap()).toEqual({ ...meeting.toDbMap(), ...cleared, reminders: null, specialData: null });
  // An empty list must not turn into null on the way, since the two differ in
  // `effectiveReminders`.
  expect(CalendarEvent.fromJson(asRow(meeting.copyWith({ reminders: [] }))).reminders).toEqual([]);
});

test('an event without anything gets an id, a category and an end', () => {
  const start = DateTime.wall(2026, 3, 2, 9);
  const event = new CalendarEvent({ start });
  expect(event).toMatchObject({
    categoryId: 'default_category_none',
    title: '',
    end: start,
    createdAt: null,
  });
  expect(event.id).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
  // An empty id counts as none, so a fresh one is made.
  expect(new CalendarEvent({ id: '' }).id).not.toBe(event.id);
});

/**
 * Shanghai is eight hours ahead of UTC, so 17:30 on the 10th is 01:30 on the 11th: the day changes
 * as well as the hour.
 */
const instant = DateTime.utc(2024, 3, 10, 17, 30);
const birthday = new SpecialDateData({ type: 'birthday' });

// The zone is applied before the hour is cut off, so the all-day item falls on the 11th and not on
// the 10th.
test.each([
  ['an instant becomes a reading of the zone', {}, '2024-03-11T01:30:00.000'],
  ['an all-day item begins at midnight', { allDay: true }, '2024-03-11T00:00:00.000'],
  ['a birthday keeps its hour', { allDay: true, specialData: birthday }, '2024-03-11T01:30:00.000'],
])('%s', (_, fields, expected) => {
  const event = new CalendarEvent({ start: instant, startTimezone: 'Asia/Shanghai', ...fields });
  // No end is given, so it takes the start after that has been converted.
  expect([event.start?.toIso(), event.end?.toIso()]).toEqual([expected, expected]);
});

test('another zone drops the definition of the old one', () => {
  expect(meeting.copyWith({ startTimezone: 'Asia/Tokyo' }).startTimezoneDefinition).toBeNull();
  // Naming the same zone again is no change, so its definition stays.
  expect(meeting.copyWith({ startTimezone: 'America/New_York' }).startTimezoneDefinition).not.toBeNull();
  const definition = { endTimezone: 'Custom', endTimezoneDefinition: 'BEGIN:VTIMEZONE X' };
  // A definition given along with the new zone is kept.
  expect(meeting.copyWith(definition)).toMatchObject(definition);
});

// Flags count as set for the number 1 but not for the text '1'. A bad `createdAt` or a bad entry
// of `exDates` is dropped without an error. The single `reminder` is used only if there is no
// `reminders` list, and an empty list is one. In the last case the category supplies the birthday
// data, and that in turn lets the all-day event keep 08:00.
test.each([
  [
    { star: 1, allDay: '1' },
    { star: true, allDay: false, createdAt: null },
  ],
  [
    { color: '4280391411', createdAt: 'x' },
    { color: 0xff2196f3, createdAt: null },
  ],
  [{ exDates: '["2026-03-09T09:00:00.000","x"]' }, { exDates: [DateTime.wall(2026, 3, 9, 9)] }],
  [{ reminder: reminder.toJson() }, { reminders: [reminder] }],
  [{ reminder: reminder.toJson(), reminders: [] }, { reminders: [] }],
  [
    { recurrence: 5, specialData: '', reminders: 5 },
    { recurrence: null, specialData: null, reminders: null },
  ],
  [
    { categoryId: 'default_category_birthday', allDay: true, start: '1990-05-01T08:00:00.000' },
    { specialData: birthday, start: DateTime.wall(1990, 5, 1, 8) },
  ],
])('%j is read as %j', (json, fields) => {
  expect(CalendarEvent.fromJson(json)).toMatchObject(fields);
});

// Leniency ends here: an unreadable `start` throws although an unreadable `createdAt` gives null,
// and a `recurrence` of '[]' throws although the number 5 gives null.
test.each([
  { title: 5 },
  { start: 'soon' },
  { end: '2026-03-?' },
  { syncStatus: 5 },
  { syncRetryCount: 'x' },
  { recurrence: '[]' },
  { recurrence: '{"frequency":9}' },
  { reminders: '{}' },
  { exDates: '{"a":' },
])('%j is refused rather than half read', json => {
  expect(() => CalendarEvent.fromJson(json)).toThrow();
});

test('the calendar gives reminders to events that have none of their own', () => {
  const event = new CalendarEvent({});
  expect(event.effectiveReminders([reminder])).toEqual([reminder]);
  // An empty list means that the user wants none, so the calendar's reminders stay out.
  expect(event.copyWith({ reminders: [] }).effectiveReminders([reminder])).toEqual([]);
  expect(event.copyWith({ hasLocalReminderOverride: true }).effectiveReminders([reminder])).toBeNull();
});

test('an occurrence is named by its series and its day', () => {
  const key = meeting.occurrenceKey(DateTime.wall(2026, 3, 16, 9));
  expect(key).toBe('a1__2026-03-16');
  const occurrence = meeting.copyWith({ id: key });
  expect([meeting.isOccurrence(), occurrence.isOccurrence()]).toEqual([false, true]);
  // The id already holds "__", so it is returned as it is, whatever day is asked for.
  expect(occurrence.occurrenceKey(DateTime.wall(2026, 3, 23))).toBe(key);
  expect(meeting.copyWith({ recurrence: null }).occurrenceKey(DateTime.wall(2026, 3, 16))).toBe('a1');
});

test('the assistant gets device times, and only fields that say something', () => {
  // 09:00 in New York is 14:00 UTC on that day, thus 22:00 in Shanghai; 16:00 in Paris is 15:00
  // UTC, thus 23:00. The definitions are cleared so that the zone names decide.
  expect(
    meeting.copyWith({ endTimezoneDefinition: null, startTimezoneDefinition: null }).toBriefMap(),
  ).toEqual({
    id: 'a1',
    title: '例会',
    description: '第三季度',
    location: '三楼',
    start: '2026-03-02T22:00:00.000',
    end: '2026-03-02T23:00:00.000',
    allDay: false,
  });
  const plain = new CalendarEvent({ id: 'b', title: '  ', startTimezone: 'Asia/Tokyo', reminders: [] });
  // The blank title and the empty reminders are left out, but false is a value and stays. The null
  // sync fields are there because they are added again after the filter.
  expect(plain.toSyncMap()).toEqual({
    id: 'b',
    categoryId: 'default_category_none',
    startTimezone: 'Asia/Tokyo',
    allDay: false,
    star: false,
    remoteId: '',
    createdAt: null,
    updatedAt: null,
    deletedAt: null,
    syncStatus: 0,
    syncRetryCount: 0,
    lastSyncAttempt: null,
    syncError: null,
  });
});
