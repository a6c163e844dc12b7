/*
 * Checks reminder texts for items with clock times and for all-day ones, since the same offset can
 * read differently: 15 hours before is 提前15小时 or 提前1天上午9点. Fixed times have a test of their own.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { type RelativeTriggerType, ReminderTrigger } from '../model/event_reminder.ts';
import { describeReminder } from './reminder_text.ts';

/**
 * The table counts in minutes, which are turned into microseconds when the trigger is made.
 */
const hour = 60;
const day = 24 * hour;

// A negative afterStart must read like beforeStart, and 90 minutes, being no whole number of
// hours, read the same for both kinds of item.
test.each<[RelativeTriggerType, number, string, string]>([
  ['beforeStart', 0, '准点提醒', '准点提醒'],
  ['beforeStart', 15, '15分钟前', '15分钟前'],
  ['beforeStart', 90, '90分钟前', '90分钟前'],
  ['beforeStart', 2 * hour, '2小时前', '提前1天晚上10点'],
  ['beforeStart', 12 * hour, '12小时前', '提前1天中午12点'],
  ['beforeStart', 15 * hour, '提前15小时', '提前1天上午9点'],
  ['beforeStart', day, '1天前', '提前1天凌晨12点'],
  ['beforeStart', 36 * hour, '提前36小时', '提前2天中午12点'],
  ['afterStart', 0, '准点提醒', '当天凌晨12点'],
  ['afterStart', 10, '开始后10分钟提醒', '开始后10分钟提醒'],
  ['afterStart', 9 * hour, '开始后9小时提醒', '当天上午9点'],
  ['afterStart', 17 * hour, '开始后17小时提醒', '当天下午5点'],
  ['afterStart', 30 * hour, '开始后30小时提醒', '开始后30小时提醒'],
  ['afterStart', 2 * day, '开始后2天提醒', '开始后2天提醒'],
  ['afterStart', -30, '30分钟前', '30分钟前'],
  ['beforeEnd', 5, '结束前5分钟提醒', '结束前5分钟提醒'],
])('%s, %i minutes: %s, on an all-day item %s', (type, minutes, timed, allDay) => {
  const trigger = ReminderTrigger.relative(type, minutes * microsPerMinute);
  expect([describeReminder(trigger, false), describeReminder(trigger, true)]).toEqual([timed, allDay]);
});

test('a reminder at a fixed time', () => {
  expect(describeReminder(ReminderTrigger.at(DateTime.wall(2026, 3, 5, 8, 30)), true)).toBe(
    '3月5日 08:30 提醒',
  );
  // A fixed reminder without a time gives an empty text.
  expect(describeReminder(ReminderTrigger.at(null), false)).toBe('');
});
