/*
 * Lets reminders come due in a browser page and checks how they show: as an alarm that stays until
 * it is answered, or as a card that shrinks to a line. `startToRing` adds one event and hands back
 * the page together with `ring`, so that a test can first bring the page into the state it wants
 * and then have the reminder arrive. The other two tests go without it: one chooses a sound
 * through the page, the other moves the clock of a sample screen by hand.
 */
import { expect, test } from 'vitest';
import { openWindow } from '../../host/testing/open_window.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { occasionId } from '../../src/reminders/plan/reminder_source.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';

/** Starts an app with something that is still to come today, for which it can `ring`. */
async function startToRing(title: string, isContinuous: boolean) {
  const app = await startApp();
  const { instant, today } = new SystemClock();
  // A start at 23:59 lies ahead at whatever hour the test runs, save for the last minute of the
  // day. The reminder itself takes `instant`, read before the page opens, so it is due as soon as
  // `ring` sends it.
  const event = new CalendarEvent({ title, start: today.with({ hour: 23, minute: 59 }) });
  await addEvents(app.dataDir, [event]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  const id = `${occasionId('event', event.id, event.start)}1`;
  const reminder = { id, time: instant, reading: null, title, body: '', payload: event.id, isContinuous };
  const ring = async () => {
    // The plan goes in through a window of its own on the same app, so the open page learns of the
    // reminder from outside and no test step touches it.
    const { reminders } = await openWindow(app.url);
    await reminders.replacePlan({ revision: 1_000, reminders: [reminder], sound: null, isAlarm: false });
  };
  return { page, ring };
}

test('an alarm covers an open form, takes no press by chance, and leaves what was typed', async () => {
  const { page, ring } = await startToRing('开会', true);
  await page.getByRole('button', { name: '新建日程' }).last().click();
  await page.getByLabel('日程标题').fill('买票');

  await ring();
  const alarm = page.getByRole('alertdialog', { name: '开会' });
  await alarm.waitFor();
  // These keys would press a focused button or close a plain dialog.
  for (const key of ['Enter', 'Space', 'Escape']) await page.keyboard.press(key);
  expect(await alarm.isVisible()).toBe(true);
  await alarm.getByRole('button', { name: '5 分钟后' }).click();
  await alarm.waitFor({ state: 'hidden' });
  expect(await page.getByLabel('日程标题').inputValue()).toBe('买票');
  expect(await page.getByLabel('日程标题').evaluate(field => field === document.activeElement)).toBe(true);
});

test('a card makes way for what is typed below it: it goes to the rail, and moves nothing', async () => {
  const { page, ring } = await startToRing('回电话', false);
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await ring();
  const line = page.getByRole('navigation').getByRole('button', { name: '回电话', expanded: false });
  await page.getByRole('button', { name: '回电话' }).waitFor();
  // `count` does not wait, so the wait above must come first. The card and its line share a name,
  // and `expanded: false` is what tells the line apart.
  expect(await line.count()).toBe(0);
  const title = page.getByRole('heading', { name: '全部' });
  const place = await title.boundingBox();
  await page.getByLabel(/^＋ 添加任务/).fill('买米');
  // After ten seconds every card becomes a line. This one does so sooner.
  await line.waitFor({ timeout: 5_000 });
  expect(await title.boundingBox()).toEqual(place);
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
  // The button's name holds the chosen sound, so this wait shows that the choice has arrived
  // before the page is loaded anew.
  await page.getByRole('button', { name: '提醒铃声 轻柔' }).waitFor();
  await page.reload();
  await openSettings();
  await page.getByRole('button', { name: '提醒铃声 轻柔' }).waitFor();
});

test('cards that nobody answers become a line, which opens them again', async () => {
  const page = await openScreen('ringing/通知', { ...phone, hasOwnClock: true });
  await page.clock.install();
  await page.reload();
  const line = page.getByRole('button', { name: '产品周会', expanded: false });
  await expect
    .poll(async () => {
      // Each round gives the page two more seconds, so the test need not know when the cards
      // shrink.
      await page.clock.runFor(2000);
      return line.count();
    })
    .toBe(1);
  // For a moment, a press is still meant for what lay under the notice.
  await expect
    .poll(async () => {
      // An early press has no effect, so it is repeated in each round. The count is asked first
      // because a click would wait for a line that has already opened.
      if ((await line.count()) > 0) await line.click();
      return line.count();
    })
    .toBe(0);
});
