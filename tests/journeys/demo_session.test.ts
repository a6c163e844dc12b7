/*
 * Plays two visits in which somebody with an entry of their own signs in with the demo account,
 * sees examples, signs out and finds the own entry again. The first keeps its data in the folder
 * of a started app, which is killed and restarted in between. The second works with the browser's
 * storage, where an entry in local storage settles which data the next load shows. Order matters
 * in both: the own entry has to exist before the sign-in.
 */
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { durationOf } from '../../src/base/time/duration.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { addEvents } from '../harness/add_events.ts';
import { demoAccount } from '../harness/demo_account.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { signIn } from '../harness/sign_in.ts';
import { TestService } from '../servers/test_service.ts';

test('whoever only looks finds examples, also after a crash, while the own calendar rings and is left alone', async () => {
  await using service = await TestService.start();
  const app = await startApp({ service: service.address });
  const clock = new SystemClock();
  const tenMinutesBefore = ReminderTrigger.relative('beforeStart', durationOf({ minutes: 10 }));
  // The event starts in 13 minutes and reminds 10 minutes before that, so the reminder falls due 3
  // minutes from now.
  const dentist = new CalendarEvent({
    title: '看牙',
    start: clock.now.add(durationOf({ minutes: 13 })),
    reminders: [new EventReminder({ trigger: tenMinutesBefore })],
  });
  await addEvents(app.dataDir, [dentist]);
  const reminders = join(app.dataDir, 'reminders.json');
  const page = await openPage({ app });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  // A file that cannot be read yet counts as empty, so the poll goes on instead of failing. The
  // entry has to be there before the sign-in, because its time is rewritten further down.
  await expect.poll(() => readFile(reminders, 'utf8').catch(() => '')).toContain('看牙');

  await press('登录/注册');
  await signIn(page, demoAccount.email, demoAccount.password);
  const example = page.getByText('通勤步数').first();
  await example.waitFor();
  expect(await page.getByText('看牙').count()).toBe(0);

  await app.kill();
  // The reminder is due now, as it would be three minutes later.
  const planned = await readFile(reminders, 'utf8');
  // The file is changed between kill and restart, so no running app can write over it and the next
  // start reads the new time. Without the g flag only the first match is replaced.
  await writeFile(
    reminders,
    planned.replace(/"time":\d+,"reading":\w+/, `"time":${clock.instant},"reading":null`),
  );
  await app.restart();
  await page.goto(app.url);
  await example.waitFor();
  await page.getByRole('button', { name: '看牙' }).click();
  await page.getByText('这是你自己日历中的提醒，退出登录后可以查看').waitFor();

  await press('账号');
  await press('退出登录');
  await press('退出');
  await page.getByText('看牙').first().waitFor();
  expect(await example.count()).toBe(0);
  // The page may show the own calendar before the folder of the session is deleted, hence the
  // poll.
  await expect.poll(() => existsSync(`${app.dataDir}-demo-session`)).toBe(false);
});

test('on a phone, too, the examples have a place of their own', async () => {
  await using service = await TestService.start({ app: process.env.APP_BUILD ?? '' });
  const page = await openPage({ app: { url: service.address } });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('同意并继续');
  await press('待办');
  await page.getByLabel(/添加任务到/).fill('买票');
  await page.keyboard.press('Enter');
  // A locator searches anew at each use, so this one still serves after the reloads below.
  const own = page.getByRole('listitem').getByText('买票');
  await own.waitFor();

  await press('登录/注册');
  await signIn(page, demoAccount.email, demoAccount.password);
  const example = page.getByText('通勤步数').first();
  await example.waitFor();
  // The value matters at the next load, so a new page or a reload follows each call.
  const showNext = (place: string) => page.evaluate(place => localStorage.setItem('shown', place), place);
  // Another tab began with the user's own data at that moment.
  await showNext('device');
  const other = await openPage({ app: { url: service.address } });
  await other.getByText('Corvel日历已在另一个窗口中打开').waitFor();
  await other.close();
  // Puts the value back before the first page loads again, since the other tab was opened with
  // 'device'.
  await showNext('examples');
  await page.reload();
  await example.waitFor();
  await press('账号');
  await press('退出登录');
  await press('退出');
  await press('登录/注册');
  // Databases are deleted asynchronously, so the names are asked for until the store is missing.
  const stores = () => page.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name));
  await expect.poll(stores).not.toContain('examples');

  // Nobody is left in an empty place, whoever has cleared it.
  await showNext('examples');
  await page.reload();
  await press('登录/注册');
  await press('关闭');
  await press('待办');
  await own.waitFor();
  expect(await example.count()).toBe(0);
});
