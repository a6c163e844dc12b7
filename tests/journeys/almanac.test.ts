/*
 * Drives the month view, the almanac and their neighbours in a running app through a real browser,
 * mostly in a window the size of a phone. Most tests begin with openMonth, which stores events,
 * sets the page's clock and accepts the terms. The one about 老黄历 prepares its own preferences
 * instead. Times and dates are fixed throughout, so weekdays, lunar dates and default hours can be
 * compared as plain text.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { desktop, openPage, phone, startApp, tabOpened } from '../harness/journey.ts';
import { swipe } from '../harness/swipe.ts';

/**
 * The order counts: events are in the data directory before a page opens, and the clock is
 * installed before the reload, so the app's code starts afresh with the given time rather than the
 * real one. It returns once the month's heading is there, so a caller can act at once.
 */
async function openMonth(time: string, events: readonly CalendarEvent[] = []): Promise<Page> {
  const app = await startApp();
  await addEvents(app.dataDir, events);
  const page = await openPage({ app, hasOwnClock: true, ...phone });
  await page.clock.install({ time });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('heading', { name: '选择年月' }).waitFor();
  return page;
}

test('the week stays when its month scrolls away, and leads on to the next one in both tabs', async () => {
  const page = await openMonth('2027-03-31T10:00:00');
  const day = page.getByRole('gridcell', { selected: true });
  await swipe(page, [200, 600], [200, 420]);
  // Scrolling goes on after the finger has left, so the top edge is polled. While there is no cell
  // the value is undefined, which fails the comparison and is asked for again.
  await expect.poll(async () => (await day.first().boundingBox())?.y).toBeLessThanOrEqual(80);

  // Height 95 lies on the week that has stayed at the top. 31 March 2027 is a Wednesday, so the
  // following week begins on Monday 5 April: heading, lunar date, 清明 and the tab 日程 must all agree
  // on that day.
  await swipe(page, [320, 95], [60, 95]);
  await page.getByRole('button', { name: '2027年4月，选择年月' }).waitFor();
  await page.getByRole('region', { name: '日期信息' }).getByText('二月廿九').waitFor();
  await page.getByText('清明').first().waitFor();

  // Without exact, a name matches as a part too, and 日程 is contained in longer names such as 新建日程.
  await page.getByRole('button', { name: '日程', exact: true }).click();
  await page.getByRole('region', { name: '当天日程' }).getByText('2027年4月5日').waitFor();
});

test('the month is pulled over the whole page, with what is on it, and pushed back', async () => {
  const start = DateTime.wall(2027, 3, 10, 9);
  const page = await openMonth('2027-03-31T10:00:00', [new CalendarEvent({ title: '体检', start })]);
  const bar = page.getByRole('navigation', { name: '主导航' });
  const lastDay = page.getByRole('gridcell', { name: /3月31日/ }).first();
  await swipe(page, [200, 200], [200, 640], { rests: true });
  // Playwright takes an element of opacity 0 for visible, so waiting for it to be hidden would not
  // do. The computed style is a string, hence '0'.
  await expect.poll(() => bar.evaluate(element => getComputedStyle(element).opacity)).toBe('0');
  // The browser may take the first tap after a swipe for the end of that.
  const checkup = page.getByRole('listitem', { name: /体检/ });
  const opened = page.getByRole('dialog').getByRole('article', { name: '体检' });
  await checkup.tap();
  // The second tap is sent only if nothing has opened within three seconds. Sent at once, it could
  // land on the dialog that the first one opened.
  await opened.waitFor({ timeout: 3_000 }).catch(() => checkup.tap());
  await opened.waitFor();
  await page.goBack();

  // In a lower window the month must still fit: the lower edge of 31 March may not lie beyond 640.
  // A missing box yields null, which does not pass, so the poll goes on.
  await page.setViewportSize({ width: 390, height: 640 });
  await expect
    .poll(async () => {
      const box = await lastDay.boundingBox();
      return box && box.y + box.height;
    })
    .toBeLessThanOrEqual(640);

  await swipe(page, [200, 560], [200, 100]);
  await expect.poll(() => bar.evaluate(element => getComputedStyle(element).opacity)).toBe('1');
  await page
    .getByRole('gridcell', { name: /3月12日/ })
    .first()
    .click();
  // The cards follow when the month has moved.
  await page.getByRole('region', { name: '日期信息' }).getByText('星期五').waitFor();
  await page.getByRole('region', { name: '老黄历' }).getByRole('button', { name: '择吉日' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '嫁娶' }).first().click();
  // The day tapped in the month, Friday 12 March, has to turn up among the results for 嫁娶.
  await page.getByText('2027.03.12').waitFor();
});

test('the tab 老黄历 goes on with the day, also behind another tab', async () => {
  const app = await startApp();
  const preferences = { onboarding_shown_v1: true, policiesAccepted: true, homeTabMode: 'almanac_detail' };
  const mobileNavTabs = ['almanac_detail', 'todo'];
  // The app is restarted after its preferences are written, so that it starts with them. They
  // already hold the consent, which is why no button is pressed for it here.
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify({ ...preferences, mobileNavTabs }));
  await app.restart();
  const page = await openPage({ app, hasOwnClock: true, ...phone });
  await page.clock.install({ time: '2027-01-30T22:00:00' });
  await page.reload();
  await page.getByText('2027年1月30日 周六').waitFor();
  // 22:00 on 30 January and three hours make 01:00 on the 31st. The later 24 hours lead to 01:00
  // on 1 February, while 待办 is the open tab.
  await page.clock.runFor('03:00:00');
  await page.getByText('2027年1月31日 周日').waitFor();
  await page.getByRole('button', { name: '待办', exact: true }).click();
  await tabOpened(page);
  await page.clock.runFor('24:00:00');
  await page.getByRole('button', { name: '老黄历', exact: true }).click();
  await page.getByText('2027年2月1日 周一').waitFor();
});

test('a day that is tapped and then held opens one form', async () => {
  const page = await openMonth('2027-03-31T10:00:00');
  const { x = 0, y = 0 } =
    (await page
      .getByRole('gridcell', { name: /3月10日/ })
      .first()
      .boundingBox()) ?? {};
  // Playwright's own tap sends start and end together. Holding a finger down needs them apart,
  // which the DevTools protocol allows.
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  const day = { x: x + 25, y: y + 25 };
  await touch('touchStart', day);
  await touch('touchEnd');
  await touch('touchStart', day);
  await page.clock.runFor(400);
  await touch('touchEnd');
  await page.getByLabel('日程标题').waitFor();
  // Another 400 ms give a late timer the chance to open a second form. The count below does not
  // wait, so it must come after this.
  await page.clock.runFor(400);
  expect(await page.locator('[role=dialog]').count()).toBe(1);

  // Pressed twice, 保存 lies over a tab that is not meant.
  await page.getByLabel('日程标题').fill('体检');
  // The place is kept as numbers, because the second press has to hit the same point when the
  // button is gone. A click on the locator would wait for the button instead.
  const save = await page.getByRole('button', { name: '保存', exact: true }).boundingBox();
  const press = () => page.mouse.click((save?.x ?? 0) + 10, (save?.y ?? 0) + 10);
  // With time paused, the form closes only in the steps of 50 ms that closed makes, so the second
  // press follows within one step of its disappearance.
  await page.clock.pauseAt('2027-03-31T11:00:00');
  await press();
  const closed = async () => {
    await page.clock.runFor(50);
    return page.getByRole('dialog').count();
  };
  await expect.poll(closed).toBe(0);
  await press();
  await page.clock.runFor(1_000);
  const tab = page.getByRole('button', { name: '月历', exact: true });
  expect(await tab.getAttribute('aria-current')).toBe('page');
});

test('in a wide window items are moved in 月历, too, and a day that is pressed twice gets a new one', async () => {
  const start = DateTime.wall(2027, 3, 10, 9);
  const page = await openMonth('2027-03-31T10:00:00', [new CalendarEvent({ title: '体检', start })]);
  await page.setViewportSize(desktop);
  // The name includes the date, so the item counts as moved only when it is found under the new
  // day.
  const checkup = (day: number) => page.getByRole('listitem', { name: `体检，3月${day}日 09:00` });
  const day = page.getByRole('gridcell', { name: /3月17日/ }).first();
  await checkup(10).hover();
  await page.mouse.down();
  // The option force skips the check that the cell itself receives the pointer, which whatever is
  // being dragged over it could fail.
  await day.hover({ position: { x: 20, y: 60 }, force: true });
  await page.mouse.up();
  await checkup(17).waitFor();
  await day.dblclick({ position: { x: 20, y: 20 } });
  // It is shortly after 10:00 on the page's clock, and the new item is offered 11:00 on the day
  // that was pressed.
  await page.getByRole('button', { name: /3月17日 周三 11:00/ }).waitFor();
});

test('the menu leads to the special days and to the shifts', async () => {
  const page = await openMonth('2027-03-31T10:00:00');
  for (const name of ['生日', '纪念日', '倒数日', '排班日历']) {
    await page.getByRole('button', { name: '菜单' }).click();
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
    // A target announces itself by a heading or by a selected tab. Both may be there, and waitFor
    // accepts a single match only, hence first.
    await page
      .getByRole('heading', { name, exact: true })
      .or(page.getByRole('tab', { name, selected: true }))
      .first()
      .waitFor();
    await page.getByRole('button', { name: '返回' }).click();
  }
});
