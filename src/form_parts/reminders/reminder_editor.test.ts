/*
 * Checks how ReminderEditorState turns a given trigger into draft fields and back, without
 * rendering the form. Edits go in through change, and the results are read from draft and trigger.
 * The manual clock keeps the proposed fixed time the same on each run.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { ReminderTrigger } from '../../events/model/event_reminder.ts';
import { type ReminderEditorOptions, ReminderEditorState } from './reminder_editor.ts';

const beforeStart = (minutes: number) => ReminderTrigger.relative('beforeStart', minutes * microsPerMinute);
/**
 * An hour later is 00:40:30 on the next day. The draft clears the seconds, so a new fixed time
 * begins at 2026-12-31 00:40.
 */
const clock = new ManualClock(DateTime.wall(2026, 12, 30, 23, 40, 30).instant);
const edit = (options: Partial<ReminderEditorOptions>) =>
  new ReminderEditorState({ trigger: null, clock, ...options });

// 2160 minutes are a day and a half, so days would leave a rest and the amount becomes 36 hours.
test.each([
  [0, '0', 'minute'],
  [90, '90', 'minute'],
  [120, '2', 'hour'],
  [1440, '1', 'day'],
  [2160, '36', 'hour'],
])('%i minutes before are shown in the largest unit that leaves no rest', (minutes, amount, unit) => {
  const editor = edit({ trigger: beforeStart(minutes) });
  expect(editor.draft).toMatchObject({ amount, unit });
  // The draft shows '0', but a number of 0 counts as missing and gives no trigger.
  expect(editor.trigger).toEqual(minutes === 0 ? null : beforeStart(minutes));
});

test('without a number there is no reminder, but at a fixed time', () => {
  const editor = edit({ types: ['beforeStart', 'absoluteTime'] });
  expect(editor.trigger).toBeNull();
  editor.change({ amount: '１０' });
  expect(editor.trigger).toEqual(beforeStart(10));
  editor.change({ amount: '', type: 'absoluteTime' });
  expect(editor.trigger).toEqual(ReminderTrigger.at(DateTime.wall(2026, 12, 31, 0, 40)));
});

test('an item of whole days asks for a day and an hour', () => {
  const editor = edit({ day: { daysBefore: 0, hour: 9 } });
  expect(editor.trigger).toEqual(ReminderTrigger.relative('afterStart', 9 * microsPerHour));
  editor.change({ isOnSameDay: false, daysBefore: '2' });
  // 9:00 two days earlier is 48 - 9 = 39 hours before the start.
  expect(editor.trigger).toEqual(beforeStart(39 * 60));
  editor.change({ daysBefore: '0' });
  expect(editor.trigger).toBeNull();
});

test('only offers what is allowed', () => {
  const editor = edit({
    trigger: ReminderTrigger.relative('beforeEnd', 5 * microsPerMinute),
    types: ['afterStart'],
  });
  // beforeEnd is not among the types, so the first one takes its place, while the five minutes
  // stay.
  expect(editor.trigger).toEqual(ReminderTrigger.relative('afterStart', 5 * microsPerMinute));
});
