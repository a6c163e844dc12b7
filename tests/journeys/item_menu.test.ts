/*
 * Deletes and moves days of a weekly meeting from its menu, with a mouse in a wide window and by
 * touch on a phone. Each test begins with openMarch, which puts the series into the data of a new
 * app and opens the page at a set time. Four weekly meetings from 1 March 2027 fall on the 1st,
 * 8th, 15th and 22nd, and the days and counts in the tests follow from that.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp, tabOpened } from '../harness/journey.ts';

const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
const meeting = new CalendarEvent({
  ...{ title: '晨会', start: march(1, 9), end: march(1, 10), categoryId: 'default_category_personal' },
  recurrence: new RecurrenceRule({ frequency: 'weekly', count: 4 }),
});

/** Opens the calendar on the 1st of March 2027, with a meeting on each Monday. */
async function openMarch(size = {}): Promise<Page> {
  const app = await startApp();
  await addEvents(app.dataDir, [meeting]);
  const page = await openPage({ app, hasOwnClock: true, ...size });
  // The clock can only be set once there is a page, so the app has to load again to start at this
  // time.
  await page.clock.install({ time: new Date('2027-03-01T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  return page;
}

const bars = (page: Page) => page.locator('main li[data-item]');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function chooseFor(page: Page, day: number, action: string): Promise<void> {
  // The 日 closes the number: a search for day 1 looks for 3月1日, which is not part of 3月15日.
  await page.locator(`main li[aria-label*="3月${day}日"]`).click({ button: 'right' });
  await page.getByRole('menuitem', { name: action }).click();
}

test('the menu of a bar deletes one day, leads past it, and takes the others to another calendar', async () => {
  const page = await openMarch({ width: 1400 });
  await chooseFor(page, 8, '删除');
  await button(page, '仅删除当前日程').click();
  await button(page, '删除').click();
  // Four bars less the 8th. The count is polled because the bar may go a little after the click.
  await expect.poll(() => bars(page).count()).toBe(3);

  await chooseFor(page, 22, '前往上一个重复');
  await page.getByRole('gridcell', { name: '15日', selected: true }).waitFor();

  await chooseFor(page, 15, '移动');
  await page.getByRole('radio', { name: '工作' }).click();
  await button(page, '确定').click();
  await page.getByText('已移动到「工作」').waitFor();
  await button(page, '我的日历').click();
  await page.getByRole('checkbox', { name: '工作' }).click();
  // Hiding the one calendar empties the month, which shows that the 1st and the 22nd have moved
  // along with the 15th.
  await expect.poll(() => bars(page).count()).toBe(0);
});

test('on a phone a long press opens the menu, and going back takes the question away alone', async () => {
  const page = await openMarch(phone);
  await button(page, '日程').tap();
  await tabOpened(page);
  const row = page.getByRole('button', { name: '晨会' });
  const { x = 0, y = 0 } = (await row.boundingBox()) ?? {};
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  // A tap would let go at once. Here the finger stays down, a little inside the corner of the row,
  // until the menu is there, and only then is it lifted.
  await touch('touchStart', { x: x + 60, y: y + 10 });
  const info = page.getByRole('menuitem', { name: '显示简介' });
  await info.waitFor();
  await touch('touchEnd');
  await info.tap();

  const item = page.getByRole('article', { name: '晨会' });
  await item.getByRole('button', { name: '删除' }).tap();
  const question = page.getByText('删除循环日程');
  await question.waitFor();
  await page.goBack();
  await question.waitFor({ state: 'hidden' });
  // isVisible() does not wait, so the question must be gone before this tells that the item has
  // stayed open.
  expect(await item.isVisible()).toBe(true);

  await item.getByRole('button', { name: '删除' }).tap();
  await button(page, '删除整个系列').tap();
  // The item behind the question has a delete button of the same name, so the last one in the
  // document is taken.
  await button(page, '删除').last().tap();
  await item.waitFor({ state: 'hidden' });
  await page.getByText('今日暂无日程').waitFor();
  await page.getByText('已删除', { exact: true }).waitFor();
});
