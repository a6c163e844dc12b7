/*
 * Pins down how a calendar is stored and read back: a full one must survive the trip through JSON
 * text, sloppy values are converted or replaced by defaults, and input without usable required
 * fields throws.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { CalendarCategory } from './calendar_category.ts';

const family = new CalendarCategory({
  id: 'google:family',
  name: '家庭',
  accountId: 'a1',
  subscriptionReminderMode: 'cvDefault',
  isWritable: false,
  isEnabled: false,
  isDeletable: false,
  isSystem: true,
  ctag: 'c',
  calDavSyncToken: 'd',
  googleSyncToken: 'g',
  googleDefaultReminders: [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 0) })],
  color: 0xff112233,
  calendarUrl: 'https://example.com/family',
  remoteId: '42',
  createdAt: DateTime.wall(2026, 1, 1),
  updatedAt: DateTime.wall(2026, 1, 2),
  deletedAt: DateTime.wall(2026, 1, 3),
  syncStatus: 'failed',
  syncRetryCount: 2,
  lastSyncAttempt: DateTime.wall(2026, 1, 4),
  syncError: 'offline',
});

test('a calendar comes back from its JSON', () => {
  const json: unknown = JSON.parse(JSON.stringify(family.toJson()));
  expect(CalendarCategory.fromJson(json)).toEqual(family);
  // The round trip alone would not notice flags written as true and false, because reading accepts
  // both true and 1.
  expect(json).toMatchObject({ isWritable: 0, isSystem: 1, subscriptionReminderMode: 'cvDefault' });
});

/**
 * Only the type of these three is checked, so the empty name passes.
 */
const least = { id: 'a', name: '', accountId: 'b' };

// The text '4279312947' is 0xff112233 in decimal; 'blue' is no number and gives defaultColor. A
// flag counts as set for true or 1, but not for the text '1'.
test.each([
  [{}, { isWritable: false, isEnabled: false, isDeletable: false, isSystem: false, syncStatus: 'pending' }],
  [
    { isWritable: true, isEnabled: 1, isSystem: '1' },
    { isWritable: true, isEnabled: true, isSystem: false },
  ],
  [
    { color: '4279312947', syncStatus: '2', syncRetryCount: '3' },
    { color: 0xff112233, syncStatus: 'synced', syncRetryCount: 3 },
  ],
  [
    { color: 'blue', subscriptionReminderMode: 'loud', createdAt: 'x' },
    { color: 0xff2196f3, subscriptionReminderMode: 'source', createdAt: null },
  ],
])('%o is read as %o', (json, fields) => {
  expect(CalendarCategory.fromJson({ ...least, ...json })).toMatchObject(fields);
});

// An explicit undefined overwrites the id spread from least.
test.each([null, { ...least, id: undefined }, { ...least, name: 5 }, { ...least, syncStatus: 5 }])(
  '%o is no calendar',
  json => {
    expect(() => CalendarCategory.fromJson(json)).toThrow();
  },
);
