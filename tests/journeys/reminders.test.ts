import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { microsPerHour, microsPerSecond } from '../../src/base/time/duration.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

test('an alarm covers an open form, takes no press by chance, and leaves what was typed', async () => {
  const app = await startApp();
  const preferences = { policiesAccepted: true, 'reminder.continuous': true };
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await app.restart();
  const { now } = new SystemClock();
  const trigger = ReminderTrigger.at(now.add(5 * microsPerSecond));
  const reminders = [new EventReminder({ trigger, continuous: true })];
  await addEvents(app.dataDir, [
    new CalendarEvent({ title: '开会', start: now.add(microsPerHour), reminders }),
  ]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '新建日程' }).click();
  await page.getByLabel('日程标题').fill('买票');

  const alarm = page.getByRole('alertdialog', { name: '开会' });
  await alarm.waitFor();
  for (const key of ['Enter', 'Space', 'Escape']) await page.keyboard.press(key);
  expect(await alarm.isVisible()).toBe(true);
  await alarm.getByRole('button', { name: '5 分钟后' }).click();
  await alarm.waitFor({ state: 'hidden' });
  expect(await page.getByLabel('日程标题').inputValue()).toBe('买票');
  expect(await page.getByLabel('日程标题').evaluate(field => field === document.activeElement)).toBe(true);
});

test('the sound is chosen in the settings, and is so in the next window', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const openSettings = async () => {
    await page.getByRole('button', { name: '设置', exact: true }).click();
    await page.getByRole('button', { name: '声音与提醒' }).click();
  };
  await openSettings();
  await page.getByRole('button', { name: '提醒铃声' }).click();
  await page.getByRole('button', { name: '轻柔' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '提醒铃声 轻柔' }).waitFor();
  await page.reload();
  await openSettings();
  await page.getByRole('button', { name: '提醒铃声 轻柔' }).waitFor();
});
