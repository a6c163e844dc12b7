/*
 * Checks how reminders are written, read and merged. Reading is strict about triggers and actions,
 * and the class of the error tells what was wrong. The two merges then take a new list, from an
 * edit or from the cloud, and fill in what it leaves unsaid from the reminders already present.
 */
import { expect, test } from 'vitest';
import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from './event_reminder.ts';
import { mergeCloudReminders, mergeReminderTriggers } from './merge_reminders.ts';

/**
 * Offsets are in microseconds: 15 minutes are 900,000,000.
 */
const quarter = 15 * microsPerMinute;

function before(offset: number, fields = {}): EventReminder {
  return new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', offset), ...fields });
}

test('a reminder is stored in microseconds and comes back the same', () => {
  const json = before(quarter, { continuous: true }).toJson();
  expect(json).toEqual({
    trigger: { type: 0, offset: 900_000_000, absoluteTime: null },
    action: 0,
    description: null,
    continuous: true,
    repeatCount: null,
    repeatInterval: null,
  });
  for (const reminder of [
    before(quarter, { continuous: true, description: '带伞', repeatCount: 3, repeatInterval: quarter }),
    new EventReminder({ trigger: ReminderTrigger.at(DateTime.wall(2026, 3, 1, 9)), action: 'email' }),
  ]) {
    expect(EventReminder.fromJson(reminder.toJson())).toEqual(reminder);
  }
});

// Before the start the sign of an offset is dropped, after the start it is kept. A trigger of type
// 3 ignores its offset and may lack a time. The text 'true' does not make a reminder continuous.
test.each([
  [{ type: 0, offset: -quarter }, ReminderTrigger.relative('beforeStart', quarter)],
  [{ type: 1, offset: -quarter }, ReminderTrigger.relative('afterStart', -quarter)],
  [{ type: 3, offset: 5 }, ReminderTrigger.at(null)],
])('the trigger %j is read', (trigger, expected) => {
  expect(EventReminder.fromJson({ trigger, action: 0, continuous: 'true' })).toEqual(
    new EventReminder({ trigger: expected }),
  );
});

test.each([
  [{ action: 0 }, TypeError],
  [{ trigger: { type: 0 }, action: 0 }, FormatError],
  [{ trigger: { type: 0, offset: quarter + 0.5 }, action: 0 }, FormatError],
  [{ trigger: { type: 3, absoluteTime: 'soon' }, action: 0 }, FormatError],
  [{ trigger: { type: 4, offset: 0 }, action: 0 }, RangeError],
  [{ trigger: { type: 0, offset: 0 } }, TypeError],
  [{ trigger: { type: 0, offset: 0 }, action: 0, repeatCount: 'x' }, TypeError],
])('%j is refused', (json, error) => {
  expect(() => EventReminder.fromJson(json)).toThrow(error);
});

test('a new list keeps what the reminder of the same trigger, or else of the same place, has', () => {
  const ringing = before(quarter, { continuous: true });
  const hour = before(microsPerHour, { description: '带伞' });
  const atStart = { trigger: { type: 1, offset: 0 }, action: 0 };
  const hourJson = { trigger: hour.trigger.toJson(), action: 0 };

  // The trigger goes before the place: the hour reminder moves from second to first and keeps its
  // own description, without becoming continuous like the one that was first.
  expect(mergeReminderTriggers([ringing, hour], [hourJson])).toEqual([hour]);
  // No trigger matches, so the reminder at the same place lends its `continuous`. The list may
  // also come as JSON text.
  expect(mergeReminderTriggers([ringing], JSON.stringify([atStart]))).toEqual([
    EventReminder.fromJson({ ...atStart, continuous: true }),
  ]);
  // The first entry has no action and takes it from its match. The second has no counterpart at
  // its place, yet still gets `continuous` from the only reminder present.
  expect(mergeReminderTriggers([ringing], [{ trigger: ringing.trigger.toJson() }, atStart])).toEqual([
    ringing,
    EventReminder.fromJson({ ...atStart, continuous: true }),
  ]);
  const present = [ringing];
  // Null means no change and gives back the very same array, while an empty list removes all.
  expect(mergeReminderTriggers(present, null)).toBe(present);
  expect(mergeReminderTriggers(present, [])).toEqual([]);
  expect(() => mergeReminderTriggers([], [{ action: 0 }])).toThrow(TypeError);
});

test('reminders from the cloud keep the fields that only this device knows', () => {
  const local = [before(quarter, { continuous: true, description: '带伞' })];
  const cloud = [before(quarter)];
  expect(mergeCloudReminders(local, cloud, {})).toEqual(local);
  const extraData = JSON.stringify({ reminders: [{ continuous: false }] });
  // What `ext_data` states wins over the local value, so `continuous` is off; the description,
  // which it does not mention, stays local.
  expect(mergeCloudReminders(local, cloud, { ext_data: extraData })).toEqual([
    before(quarter, { description: '带伞' }),
  ]);
  expect(mergeCloudReminders(local, [], {})).toEqual([]);
});
