/*
 * Events are put into a fresh app, the page is opened at a fixed time, and the hour grid is then
 * worked by mouse, finger and keyboard. Days and hours are turned into points on the screen,
 * gestures run between those points, and the labels of the items tell what came of them. The
 * points hold only for the current scroll position and are therefore measured right before each
 * gesture.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, phone, startApp } from '../harness/journey.ts';
import { swipe } from '../harness/swipe.ts';

/**
 * Pixels from the upper left corner of the viewport, as both the mouse and the touch events expect
 * them.
 */
interface Place {
  readonly x: number;
  readonly y: number;
}

/**
 * Without an hour this is midnight, as the start and end of an all-day event are given.
 */
const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);

/** Opens the hours around Wednesday, the 3rd of March 2027 at 10:00. */
async function openGrid(view: '周' | '3日' | '日', events: readonly CalendarEvent[], isPhone = false) {
  const app = await startApp();
  // The events are stored before the page is first opened, and the clock is set before the reload,
  // so the view that is used has started with both.
  await addEvents(app.dataDir, events);
  const page = await openPage({ app, hasOwnClock: true, ...(isPhone && phone) });
  await page.clock.install({ time: new Date('2027-03-03T10:00:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  // A phone reaches the grid through its navigation and a menu, a desktop through radio buttons.
  // The menu entry is accepted in either of two roles.
  if (isPhone) {
    await page.getByRole('navigation').getByRole('button', { name: '日程' }).click();
    await page.getByRole('button', { name: '切换视图' }).click();
    await page
      .getByRole('menuitem', { name: view, exact: true })
      .or(page.getByRole('menuitemradio', { name: view, exact: true }))
      .click();
  } else {
    await page.getByRole('radio', { name: view, exact: true }).click();
  }
  await page.getByText('全天', { exact: true }).waitFor();
  return { app, page };
}

/** The place at which an hour of a day is seen. */
async function placeOf(page: Page, day: DateTime, hour: number): Promise<Place> {
  // The script is sent as text, with the day and the hour written into it as numbers. A column of
  // 1200 pixels puts hour 14.5 at 725 below its top. The result may lie outside the visible part,
  // and a day that has no column makes the call fail.
  return page.evaluate(`(() => {
    const column = document.querySelector('main [data-column="${day.epochDay}"]').getBoundingClientRect();
    return { x: column.left + column.width / 2, y: column.top + (column.height / 24) * ${hour} };
  })()`);
}

/** What stands among the hours, each piece once. */
const items = (page: Page) =>
  page
    .locator('main [data-column] li[aria-label]')
    .evaluateAll(tiles => [...new Set(tiles.map(tile => tile.getAttribute('aria-label')))]);

/**
 * The pointer passes through several points on its way, so the page sees a movement and not a
 * single jump.
 */
async function drag(page: Page, from: Place, to: Place): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await page.mouse.up();
}

test('a night shift taken at its second day moves by itself, to where that piece is let go', async () => {
  const { page } = await openGrid('周', [
    new CalendarEvent({
      ...{ title: '夜班', start: march(1, 22), end: march(2, 2) },
      recurrence: new RecurrenceRule({ frequency: 'weekly' }),
    }),
  ]);
  await page.getByRole('button', { name: '下一页' }).click();
  await page.locator(`[data-column="${march(9).epochDay}"] li`).waitFor();
  await page.mouse.move(700, 500);
  // The grid opens around ten o'clock, so midnight has to be scrolled into view. Only when it lies
  // below y = 100 can the piece of the 9th be taken near its top.
  await page.mouse.wheel(0, -900);
  await expect.poll(async () => (await placeOf(page, march(9), 0)).y).toBeGreaterThan(100);
  // The event is taken half an hour below its upper edge.
  await drag(page, await placeOf(page, march(9), 0.5), await placeOf(page, march(10), 6.5));
  await page.getByRole('button', { name: '仅编辑当前日程' }).click();
  // From 00:30 on the 9th to 06:30 on the 10th is 30 hours. Added to the start at 22:00 on the
  // 8th, this gives 04:00 on the 10th; the piece that was held, from midnight on, now begins at
  // 06:00.
  await expect.poll(() => items(page)).toContain('夜班，3月10日 04:00');
  const shifts = await items(page);
  // Only this one shift was to change: it has left the 8th, and the next one in the series still
  // stands on the 15th.
  expect(shifts.filter(shift => shift?.includes('3月8日'))).toEqual([]);
  expect(shifts).toContain('夜班，3月15日 22:00至3月16日 02:00');
});

test('hours that are drawn become an event that reminds, or nothing at all', async () => {
  const { page } = await openGrid('周', []);
  // Drawn upwards, from 15:06 to 14:00. The earlier end becomes the start, and the six minutes
  // past the hour are dropped.
  await drag(page, await placeOf(page, march(4), 15.1), await placeOf(page, march(4), 14));
  await page.getByText('3月4日 周四 14:00 - 15:00').waitFor();
  // What is ticked counts, however one leaves the list.
  await page.getByText('10分钟前').click();
  await page.getByRole('checkbox', { name: '30分钟前' }).check();
  await page.goBack();
  await page.getByRole('checkbox', { name: '30分钟前' }).waitFor({ state: 'detached' });
  await page.getByText('30分钟前').waitFor();
  // The draft stands among the hours while its form is open, so the empty list after Escape shows
  // that nothing was kept.
  expect(await items(page)).toEqual(['新建日程，3月4日 14:00']);
  await page.keyboard.press('Escape');
  await expect.poll(() => items(page)).toEqual([]);
});

test('items side by side, too, have their times on one line', async () => {
  const [start, end] = [march(4, 12), march(4, 14)];
  const { page } = await openGrid(
    '周',
    ['面谈', '评审'].map(title => new CalendarEvent({ title, start, end })),
  );
  // Both events have the same hours and must share the width of the day. A height of 14 pixels is
  // one line of text; a time that wraps would be higher.
  const times = page.locator('main [data-column] time');
  await expect.poll(() => times.allInnerTexts()).toEqual(['12:00–14:00', '12:00–14:00']);
  expect(await times.evaluateAll(all => all.map(time => time.clientHeight))).toEqual([14, 14]);
});

test('a finger that rests draws hours, or takes hold of an item and then of its end', async () => {
  const dentist = new CalendarEvent({ title: '牙医', start: march(4, 12), end: march(4, 13) });
  const { page } = await openGrid('3日', [dentist], true);
  const devTools = await page.context().newCDPSession(page);
  // The points are those still on the glass, so lifting the finger is sent with none.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });

  await touch('touchStart', await placeOf(page, march(3), 14));
  // This moves the page's own clock and fires its timers, so the finger rests for 400 milliseconds
  // without a real wait.
  await page.clock.runFor(400);
  await touch('touchMove', await placeOf(page, march(3), 15.5));
  await touch('touchEnd');
  await page.getByText('3月3日 周三 14:00 - 15:30').waitFor();
  await page.goBack();
  await expect.poll(() => items(page)).toEqual(['牙医，3月4日 12:00']);

  // Held in the middle of the item and lifted without a move, the finger only selects it. The
  // handle at its end appears, and can then be pulled from 13:00 to 15:00 with no rest before.
  await touch('touchStart', await placeOf(page, march(4), 12.5));
  await page.clock.runFor(600);
  await touch('touchEnd');
  await page.locator('main [data-edge="end"]').waitFor({ state: 'attached' });
  await touch('touchStart', await placeOf(page, march(4), 13));
  await touch('touchMove', await placeOf(page, march(4), 15));
  await touch('touchEnd');
  await page.getByText('12:00–15:00').waitFor();
});

test('one swipe is one day, whether quick or short', async () => {
  const { page } = await openGrid('日', [], true);
  const chosen = page.getByRole('grid', { name: '一周' }).getByRole('gridcell', { selected: true });
  // Start and end of each swipe in pixels, then the day it must lead to. From the 3rd, 280 pixels
  // to the left give the 4th, a mere 70 give the 5th, and 280 to the right go back to the 4th.
  const swipes = [
    [320, 40, march(4)],
    [220, 150, march(5)],
    [80, 360, march(4)],
  ] as const;
  for (const [from, to, day] of swipes) {
    await swipe(page, [from, 600], [to, 600]);
    await expect.poll(() => chosen.getAttribute('data-day')).toBe(String(day.epochDay));
    // The chosen day may only be on its way to another one.
    await page.waitForTimeout(600);
    expect(await chosen.getAttribute('data-day')).toBe(String(day.epochDay));
  }
});

test('what lasts all day is stretched by whole days, and the keyboard finds what is on a day', async () => {
  const dentist = new CalendarEvent({ title: '牙医', start: march(3, 12), end: march(3, 13) });
  const trip = new CalendarEvent({ title: '出差', start: march(3), end: march(3), allDay: true });
  const { page } = await openGrid('3日', [dentist, trip]);
  await page.locator('main li[aria-label^="出差"]').first().hover();
  const handle = await page.locator('main li[data-edge="end"]').first().boundingBox();
  const start = { x: (handle?.x ?? 0) + 2, y: (handle?.y ?? 0) + 6 };
  // Only the x of the target column is used; the pointer stays at the height of the handle, within
  // the all-day row.
  await drag(page, start, { ...start, x: (await placeOf(page, march(5), 0)).x + 40 });
  await page.locator('main li[aria-label="出差，3月3日至3月5日"]').first().waitFor();

  // The cell with tabindex 0 is where Tab enters the table. Enter on it lists what the day holds,
  // and Enter on an entry opens that event.
  await page.locator('table[aria-label=一周] td[tabindex="0"]').first().press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '牙医' }).press('Enter');
  await page.getByRole('article', { name: '牙医' }).waitFor();
});
