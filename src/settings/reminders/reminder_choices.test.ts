/*
 * Covers the labels for stored values outside the lists: whole hours, other minutes, the old
 * default, and text without a number.
 */
import { expect, test } from 'vitest';
import { otherAllDayReminderLabel, otherTimedReminderLabel } from './reminder_choices.ts';

test('stored reminders that are not offered are named, too', () => {
  expect(['90', '180', 'default', 'soon'].map(otherTimedReminderLabel)).toEqual([
    '90 分钟前',
    '3 小时前',
    '默认',
    '上次使用',
  ]);
  expect(['5d', 'd7', 'soon'].map(otherAllDayReminderLabel)).toEqual(['提前 5 天', '提前 7 天', '上次使用']);
});
