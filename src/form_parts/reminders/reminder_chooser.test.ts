/*
 * Drives the state of the reminder chooser without drawing it: each test opens a chooser over some
 * reminders, calls its methods and compares the described times. Settings and toasts are made anew
 * for each test, while the presenter and the opened pages are shared by all of them.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { OpenedPages } from '../../app/shell/opened_pages.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { ReminderChooserState } from './reminder_chooser.ts';

const before = (minutes: number) => ReminderTrigger.relative('beforeStart', minutes * microsPerMinute);
/**
 * Ten minutes is one of the presets, so this one is not listed as custom. Its email action tells
 * it from a reminder newly made for the same time.
 */
const byMail = new EventReminder({ trigger: before(10), action: 'email' });
const presenter = new Presenter(new OpenLayers());
/**
 * Shared between tests: the last one expects no page on top at first, so no test before it may
 * open one.
 */
const pages = new OpenedPages([settingsPageKey.name]);

let settings: AppSettings;
let toasts: ToastCenter;

// Vitest runs the returned function after each test, which disposes of the device.
beforeEach(async () => {
  const device = await createTestDevice();
  settings = new AppSettings(device.preferences, device.clock);
  toasts = new ToastCenter(device.clock, () => null);
  return () => device[Symbol.asyncDispose]();
});

function open(reminders: readonly EventReminder[], allDay = false) {
  const chooser = new ReminderChooserState({ reminders, allDay, settings, presenter, toasts, pages });
  chooser.attach(() => {});
  const texts = (triggers: readonly ReminderTrigger[]) =>
    triggers.map(trigger => describeReminder(trigger, allDay)).join(' ');
  return {
    chooser,
    // Functions, not values, because the chooser changes between two readings in the same test.
    chosen: () => texts(chooser.reminders.map(({ trigger }) => trigger)),
    custom: () => texts(chooser.custom),
  };
}

test('a reminder keeps what it does, also one that shares its time', () => {
  const message = new EventReminder({ trigger: before(10), description: '带上护照' });
  const { chooser, custom } = open([byMail, message, new EventReminder({ trigger: before(45) })]);
  expect(custom()).toBe('45分钟前');
  // Unticks both reminders at 10 minutes, as they share a trigger. The same call further down
  // brings both back with their email action and description.
  chooser.toggle(before(10));
  chooser.toggle(before(45));
  expect(chooser.isEmpty).toBe(true);
  chooser.toggle(before(10));
  expect(chooser.reminders).toEqual([byMail, message]);
});

test('a new reminder is a preset when there is one for its time, and never there twice', () => {
  const { chooser, chosen, custom } = open([byMail]);
  chooser.take(before(30), null);
  chooser.take(before(20), null);
  expect([chosen(), custom()]).toEqual(['10分钟前 30分钟前 20分钟前', '20分钟前']);

  // 30 minutes is chosen already, so this shows the toast and leaves the lists alone.
  chooser.take(before(30), null);
  expect(toasts.toast.value?.text).toBe('已添加相同时间的提醒');
  chooser.delete(before(20));
  expect([chosen(), custom()]).toEqual(['10分钟前 30分钟前', '']);
});

test('an edited reminder stays in its place', () => {
  const { chooser, chosen, custom } = open([
    new EventReminder({ trigger: before(45), action: 'email' }),
    byMail,
  ]);
  // Saving the editor with the time unchanged must not count as a duplicate of itself.
  chooser.take(before(45), before(45));
  expect([chosen(), custom()]).toEqual(['45分钟前 10分钟前', '45分钟前']);
  // 15 minutes is a preset, so the custom list becomes empty, while the reminder stays first and
  // keeps its email action.
  chooser.take(before(15), before(45));
  expect([chosen(), custom()]).toEqual(['15分钟前 10分钟前', '']);
  expect(chooser.reminders[0]?.action).toBe('email');
});

// Worked from midnight at the start of the day: 25 hours before reaches into the second day back,
// and 48 - 25 gives 23 o'clock. 90 minutes are 1.5 hours, so there is no full hour to name.
test.each([
  [15 * 60, { daysBefore: 1, hour: 9 }],
  [24 * 60, { daysBefore: 1, hour: 0 }],
  [25 * 60, { daysBefore: 2, hour: 23 }],
  [90, null],
])('on a whole day %i minutes before are %o', (minutes, day) => {
  expect(open([], true).chooser.dayOf(before(minutes))).toEqual(day);
  expect(open([]).chooser.dayOf(before(minutes))).toBeNull();
});

test('rings on only while it is allowed everywhere, and asks to allow it', async () => {
  const { chooser } = open([byMail]);
  const answer = async (isYes: boolean) => {
    // Not awaited yet: the question has to be answered first, or the promise would never settle.
    const asked = chooser.setContinuous(true);
    const content = presenter.layers.at(-1)?.content;
    if (content?.kind === 'confirm') content.answer(isYes);
    await asked;
  };
  await answer(false);
  expect([chooser.isContinuous, pages.top]).toEqual([false, null]);
  await answer(true);
  expect([chooser.isContinuous, pages.top?.input]).toEqual([false, 'reminders']);
  // The chooser has waited for this setting since the second answer, and now switches itself on.
  settings.change({ continuousReminders: true });
  expect(chooser.reminders).toEqual([byMail.copyWith({ continuous: true })]);

  // Without any reminder there is nothing to ring.
  chooser.clear();
  chooser.toggle(before(10));
  expect(chooser.reminders).toEqual([byMail]);
});
