import type { Page } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { deviceTimeZone } from '../../src/base/time/device_zone.ts';
import { openPage, startApp } from '../harness/journey.ts';
import { catchLinks } from '../harness/opened_links.ts';
import { GraphServer } from '../servers/graph_server.ts';

const january = (time: string) => ({ dateTime: `2027-01-${time}:00`, timeZone: deviceTimeZone().name });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * An item that runs over the end of a week has a bar in each week, all with the same label. The
 * set leaves one of them.
 */
const bars = (page: Page) =>
  page
    .locator('main li[data-item]')
    .evaluateAll(items => [...new Set(items.map(item => item.getAttribute('aria-label')))]);

/** Takes a bar by one of its places to another day. */
async function drag(page: Page, place: string, day: number): Promise<void> {
  // Both places are measured before the mouse moves. The last match is taken because the end of an
  // item is on its last bar.
  const boxes = [
    await page.locator(`main ${place}`).last().boundingBox(),
    await page.locator(`main td[data-day="${DateTime.wall(2027, 1, day).epochDay}"]`).boundingBox(),
  ];
  for (const [at, box] of boxes.entries()) {
    if (!box) throw new Error(`${place} or ${day} is not on the page`);
    // The first round goes straight to the bar and presses. The second moves in five steps before
    // it lets go, so the page sees a drag and not a jump.
    await page.mouse.move(box.x + box.width / 2, box.y + box.height / 2, { steps: at ? 5 : 1 });
    await (at ? page.mouse.up() : page.mouse.down());
  }
}

test('days of an Outlook series are deleted and moved alone, and days off keep their last day', async () => {
  const outlook = await GraphServer.start();
  onTestFinished(() => outlook[Symbol.asyncDispose]());
  const { outlookClientId, outlookSignIn, outlookApi } = outlook.addresses;
  vi.stubEnv('OUTLOOK_CLIENT_ID', outlookClientId);
  vi.stubEnv('OUTLOOK_SIGN_IN_URL', outlookSignIn);
  vi.stubEnv('OUTLOOK_API_URL', outlookApi);
  const openedLink = await catchLinks();
  // Four Tuesdays: January 5, 12, 19 and 26.
  outlook.put({
    subject: '周会',
    start: january('05T09:00'),
    end: january('05T10:00'),
    recurrence: {
      pattern: { type: 'weekly', interval: 1, daysOfWeek: ['tuesday'], firstDayOfWeek: 'monday' },
      range: { type: 'numbered', startDate: '2027-01-05', numberOfOccurrences: 4 },
    },
  });
  // The end of an all-day event is the midnight after its last day, so this one lasts from January
  // 8 to 10.
  outlook.put({ subject: '出差', isAllDay: true, start: january('08T00:00'), end: january('11T00:00') });

  const app = await startApp();
  const page = await openPage({ app, hasOwnClock: true, width: 1400 });
  // The clock is set on a page that has already loaded. The reload makes the app start at that
  // time.
  await page.clock.install({ time: new Date('2027-01-04T10:00:00') });
  await page.reload();
  await button(page, '同意并继续').click();
  await button(page, '添加日历').click();
  await page.getByRole('menuitem', { name: '添加其他账号' }).click();
  await page.getByRole('button', { name: /^Outlook/ }).click();
  const browser = await page.context().newPage();
  await browser.goto(await openedLink());
  await browser.getByRole('link', { name: 'allow' }).click();
  await browser.close();
  await page.getByText('Outlook授权成功').waitFor();

  await page.locator('main li[aria-label*="1月12日"]').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '删除' }).click();
  await button(page, '仅删除当前日程').click();
  await button(page, '删除').click();
  await expect.poll(() => outlook.usualDates('周会')).toHaveLength(3);
  await drag(page, 'li[aria-label*="1月19日"]', 21);
  await button(page, '仅编辑当前日程').click();
  // The 12th is deleted and the 19th now lies on the 21st as an exception, so only two days still
  // follow the series.
  await expect.poll(() => outlook.usualDates('周会')).toEqual(['2027-01-05', '2027-01-26']);
  await page.locator('main li[aria-label^="出差"]').last().hover();
  await drag(page, '[data-edge="end"]', 11);
  // Dropped on the 11th, the item has that as its last day, and the end that is sent is the
  // midnight of the 12th.
  await expect
    .poll(() => outlook.find('出差').end)
    .toMatchObject({ dateTime: '2027-01-12T00:00:00.0000000' });

  await page.getByRole('button', { name: '管理Outlook 日历' }).click();
  await page.getByRole('menuitem', { name: '更新', exact: true }).click();
  await app.restart();
  await page.goto(app.url);
  await expect
    .poll(() => bars(page))
    .toEqual(['周会，1月5日 09:00', '出差，1月8日至1月11日', '周会，1月21日 09:00', '周会，1月26日 09:00']);
});
