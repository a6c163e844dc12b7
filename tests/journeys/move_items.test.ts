import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, startApp } from '../harness/journey.ts';

interface Place {
  readonly x: number;
  readonly y: number;
}

const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);

/** Opens the month on the 1st of March 2027, with these events as bars. */
async function openMarch(events: readonly CalendarEvent[], hasTouch = false) {
  const app = await startApp();
  await addEvents(app.dataDir, events);
  const page = await openPage({ app, hasTouch, width: 1400, hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-03-01T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.locator(`main [data-day="${march(1).epochDay}"]`).waitFor();
  return { app, page };
}

async function middleOf(page: Page, selector: string): Promise<Place> {
  const box = await page.locator(`main ${selector}`).first().boundingBox();
  if (!box) throw new Error(`${selector} is not on the page`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

const day = (date: DateTime) => `td[data-day="${date.epochDay}"]`;

/** What the bars say, each piece once. */
const bars = (page: Page) =>
  page
    .locator('main li[data-item]')
    .evaluateAll(items => [...new Set(items.map(item => item.getAttribute('aria-label')))]);

async function press(page: Page, { x, y }: Place): Promise<void> {
  await page.mouse.move(x, y);
  await page.mouse.down();
}

async function dragTo(page: Page, { x, y }: Place): Promise<void> {
  await page.mouse.move(x, y, { steps: 5 });
  await page.mouse.up();
}

test('a bar taken at one of its later days goes to another month, and is stretched there', async () => {
  const { page } = await openMarch([
    new CalendarEvent({ title: '出差', start: march(5), end: march(9), allDay: true }),
  ]);
  // The bar is taken on a Monday, in the second of its weeks.
  await press(page, { ...(await middleOf(page, day(march(8)))), y: (await middleOf(page, 'ul + ul li')).y });
  const { x } = await middleOf(page, day(march(8)));
  await page.mouse.move(x, 795, { steps: 5 });
  await page.getByRole('button', { name: '选择年月' }).getByText('4月').waitFor();
  await page.mouse.move(x, 400, { steps: 5 });
  await dragTo(page, await middleOf(page, day(DateTime.wall(2027, 4, 12))));
  await expect.poll(() => bars(page)).toEqual(['出差，4月9日至4月13日']);

  await page.locator('main li[data-item]').last().hover();
  await press(page, await middleOf(page, '[data-edge="end"]'));
  const { x: right, y } = await middleOf(page, day(DateTime.wall(2027, 4, 15)));
  await dragTo(page, { x: right + 20, y });
  await expect.poll(() => bars(page)).toEqual(['出差，4月9日至4月15日']);
});

test('a day of a series asks before it moves; Escape leaves everything as it was', async () => {
  const { app, page } = await openMarch([
    new CalendarEvent({
      ...{ title: '晨会', start: march(1, 9), end: march(1, 10) },
      recurrence: new RecurrenceRule({ frequency: 'weekly', count: 3 }),
    }),
  ]);
  const before = ['晨会，3月1日 09:00', '晨会，3月8日 09:00', '晨会，3月15日 09:00'];
  await press(page, await middleOf(page, 'li[aria-label*="3月8日"]'));
  await page.mouse.move(700, 500, { steps: 5 });
  await page.keyboard.press('Escape');
  await page.mouse.up();
  expect(await bars(page)).toEqual(before);

  await press(page, await middleOf(page, 'li[aria-label*="3月8日"]'));
  await dragTo(page, await middleOf(page, day(march(10))));
  await page.getByRole('button', { name: '仅编辑当前日程' }).click();
  await expect.poll(() => bars(page)).toEqual([before[0], '晨会，3月10日 09:00', before[2]]);
  await app.restart();
  await page.goto(app.url);
  await expect.poll(() => bars(page)).toEqual([before[0], '晨会，3月10日 09:00', before[2]]);
});

test('days that are drawn become an event, or nothing at all', async () => {
  const { page } = await openMarch([]);
  const draw = async () => {
    await press(page, await middleOf(page, day(march(5))));
    await dragTo(page, await middleOf(page, day(march(3))));
    await page.getByLabel('日程标题').waitFor();
  };
  await draw();
  expect(await bars(page)).toEqual(['新建全天日程，3月3日至3月5日']);
  await page.keyboard.press('Escape');
  await expect.poll(() => bars(page)).toEqual([]);

  await draw();
  await page.getByLabel('日程标题').fill('明天晚上8点开会');
  await page.keyboard.press('Enter');
  await expect.poll(() => bars(page)).toEqual(['明天晚上8点开会，3月3日至3月5日']);
});

test('a finger that rests takes hold, one that moves scrolls, and a second one calls it off', async () => {
  const { page } = await openMarch(
    [new CalendarEvent({ title: '牙医', start: march(16, 14), end: march(16, 15) })],
    true,
  );
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  const start = await middleOf(page, 'li[data-item]');
  const target = await middleOf(page, day(march(11)));

  async function hold(): Promise<void> {
    await touch('touchStart', start);
    await page.getByRole('status').filter({ hasText: '牙医' }).waitFor();
    await touch('touchMove', target);
  }
  await hold();
  await touch('touchStart', target, { x: 600, y: 600 });
  await touch('touchEnd');
  expect(await bars(page)).toEqual(['牙医，3月16日 14:00']);

  await hold();
  await touch('touchEnd');
  await expect.poll(() => bars(page)).toEqual(['牙医，3月11日 14:00']);

  await touch('touchStart', target);
  for (let y = target.y; y > target.y - 150; y -= 15) await touch('touchMove', { ...target, y });
  await touch('touchEnd');
  await expect.poll(async () => (await middleOf(page, day(march(11)))).y).toBeLessThan(target.y - 50);
  expect(await bars(page)).toEqual(['牙医，3月11日 14:00']);
});
