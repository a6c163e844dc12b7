/*
 * Checks which reminder a new item begins with, and how the last choice or a switch to whole days
 * changes it. Settings go in through change or rememberReminders, and the result is compared as
 * the text that a user would read. Settings are built anew before each test, so no remembered
 * choice reaches the next one.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { microsPerHour, microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { describeReminder } from '../texts/reminder_text.ts';
import { defaultReminders, rememberReminders, replaceByDefaults } from './default_reminders.ts';

let settings: AppSettings;

beforeEach(async () => {
  const device = await createTestDevice();
  settings = new AppSettings(device.preferences, device.clock);
  return () => device[Symbol.asyncDispose]();
});

/**
 * No reminders give an empty text, which is what the rows with mode "none" expect.
 */
const textOf = (reminders: readonly EventReminder[], allDay: boolean) =>
  reminders.map(({ trigger }) => describeReminder(trigger, allDay)).join();
const before = (minutes: number) =>
  new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) });

// Whole-day offsets count back from midnight: "d1" with hour 20 is 24 - 20 = 4 hours before the
// start.
test.each<[Partial<SettingValues>, string, string]>([
  [{}, '10分钟前', '当天上午9点'],
  [{ formReminderMode: 'none', formReminderModeAllDay: 'none' }, '', ''],
  [{ formReminderMode: '30', formReminderModeAllDay: '7d' }, '30分钟前', '提前7天上午9点'],
  [
    { formReminderMode: 'default', formReminderModeAllDay: 'd1', allDayReminderHour: 20 },
    '10分钟前',
    '提前1天晚上8点',
  ],
])('with %j a new item begins with "%s", on a whole day with "%s"', (values, timed, allDay) => {
  settings.change(values);
  expect(textOf(defaultReminders(settings, false), false)).toBe(timed);
  expect(textOf(defaultReminders(settings, true), true)).toBe(allDay);
});

// Of several reminders the earliest to ring is kept, here 60 minutes. On a whole day only the
// number of days is: 39 hours round up to 2 days, and 48 - 39 gives nine o'clock.
test('the last choice comes back, also that of no reminder', () => {
  rememberReminders(settings, [before(0), before(60), before(5)], false);
  rememberReminders(settings, [before(39 * 60)], true);
  expect(textOf(defaultReminders(settings, false), false)).toBe('1小时前');
  expect(textOf(defaultReminders(settings, true), true)).toBe('提前2天上午9点');

  for (const allDay of [false, true]) {
    rememberReminders(settings, [], allDay);
    expect(defaultReminders(settings, allDay)).toEqual([]);
  }
  // Half an hour is less than one full hour, so it yields no number of days: the 2 from before
  // stay, and only the mark for "no reminder" is cleared.
  rememberReminders(settings, [before(30)], true);
  expect(textOf(defaultReminders(settings, true), true)).toBe('提前2天上午9点');
});

test('what replaces a reminder goes on ringing', () => {
  const [reminder] = replaceByDefaults(settings, [before(5).copyWith({ continuous: true })], true);
  expect(reminder).toMatchObject({ continuous: true, trigger: { offset: 9 * microsPerHour } });
});
