/*
 * Checks cards about days in two ways. The first test opens gallery screens at two text sizes and
 * measures in the browser whether any text is cut off unmarked. The second puts one event into the
 * app's data before the page opens, then uses the month card on the home page: hover, turning,
 * arrow keys, and a double click that leads to the calendar. Its dates are counted from today, so
 * it holds no fixed month.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { fullDayText, monthText } from '../../src/calendar_core/days/date_texts.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { addEvents } from '../harness/add_events.ts';
import { openPage, openScreen, phone, startApp } from '../harness/journey.ts';

/** Texts of which a part is cut off without a sign that there is more. */
function findCutTexts(page: Page): Promise<string[]> {
  // Runs in the browser and goes through the text nodes of each card, comparing the box of a text
  // with the nearest box that could clip it.
  return page.evaluate(() =>
    [...document.querySelectorAll('main section')].flatMap(card => {
      const faults: string[] = [];
      const texts = document.createTreeWalker(card, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) {
        let box: Element = texts.currentNode.parentElement ?? card;
        // The figures of a flip clock consist of halves.
        if (box.closest('[role="img"]')) continue;
        // Climbs to the first ancestor that does not let its content overflow visibly, and stops
        // at the card at the latest.
        while (box !== card && getComputedStyle(box).overflow === 'visible') box = box.parentElement ?? card;
        const { textOverflow, webkitLineClamp, overflowY } = getComputedStyle(box);
        const room = box.getBoundingClientRect();
        // An ellipsis or a line clamp shows the reader that there is more, and a box under two
        // pixels wide shows no text to speak of.
        if (textOverflow === 'ellipsis' || webkitLineClamp !== 'none' || room.width < 2) continue;
        // Here the rest can be reached by scrolling.
        if (overflowY === 'auto') continue;

        const range = document.createRange();
        range.selectNodeContents(texts.currentNode);
        const { left, right, top, bottom } = range.getBoundingClientRect();
        // In a box that ends at 200, a text from 150 to 230 is seen but not whole, and is
        // reported. One that starts at 205 is left out entirely, which is allowed. The pixel or
        // two of slack absorbs rounding.
        const isSeen = left < room.right - 1 && top < room.bottom - 1 && bottom > room.top + 1;
        const isWhole = left > room.left - 1 && right < room.right + 1 && bottom < room.bottom + 2;
        if (isSeen && !isWhole) faults.push(`${card.ariaLabel}: ${texts.currentNode.textContent}`);
      }
      return faults;
    }),
  );
}

/** Whether a text is within its card, at least after scrolling. */
function isWithinCard(text: Locator): Promise<boolean> {
  return text.evaluate(text => {
    // Scrolling comes before measuring, since both boxes are taken relative to the window and move
    // with it.
    text.scrollIntoView({ block: 'nearest' });
    const card = text.closest('section')?.getBoundingClientRect() ?? new DOMRect();
    const { right, bottom } = text.getBoundingClientRect();
    return right <= card.right && bottom <= card.bottom;
  });
}

test('cards about days leave out whole what has no room, however large the texts are', async () => {
  const page = await openScreen('cards/主页 日历', phone);
  for (const view of [
    '主页 日历',
    '主页 长标题 日历',
    '主页 时钟',
    '月历 日子',
    '月历 其他',
    '月历 长标题 列表',
  ]) {
    await page.goto(new URL(`/gallery/cards/${view}`, page.url()).href);
    await page.locator('section').first().waitFor();
    if (view.endsWith('日历')) await page.getByText('五行').last().waitFor();
    for (const percent of [100, 140]) {
      const size = `${percent}%`;
      // The size is set on the root of the loaded page, so it is gone with the next goto and has
      // to be set again for each view.
      await page.evaluate(size => document.documentElement.style.setProperty('font-size', size), size);
      await expect.poll(() => findCutTexts(page), { message: `${view}, ${size}` }).toEqual([]);
      if (view === '主页 日历') expect(await isWithinCard(page.getByText('今日胎神').first())).toBe(true);
    }
  }
});

test('the month on a card tells the plans of a day, turns by mouse and keyboard and leads to the calendar', async () => {
  const app = await startApp();
  const { today } = new SystemClock();
  const title = '和小林吃晚饭';
  const event = { title, start: today.with({ hour: 19 }), end: today.with({ hour: 21 }) };
  await addEvents(app.dataDir, [new CalendarEvent({ ...event, categoryId: 'default_category_event' })]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '我的主页', exact: true }).click();
  const card = page.getByRole('region', { name: '日历', exact: true });
  const dayOf = (date = today) => card.getByRole('gridcell', { name: fullDayText(date) });

  await dayOf().hover();
  await page.getByText(`• ${title}`).waitFor();
  await card.getByRole('button', { name: '下个月' }).click();
  const next = today.with({ day: 1, month: today.month + 1 });
  await card.getByRole('heading', { name: monthText(next) }).waitFor();
  // From the first of next month the arrow steps to the last day of this one, such as from 1 May
  // to 30 April, and the card must turn back with it.
  await dayOf(next).press('ArrowLeft');
  await card.getByRole('heading', { name: monthText(today) }).waitFor();
  expect(await dayOf(next.addDays(-1)).getAttribute('aria-selected')).toBe('true');

  await dayOf(next.addDays(-2)).dblclick();
  await page
    .getByRole('grid', { name: monthText(today) })
    .first()
    .waitFor();
  expect(await card.isVisible()).toBe(false);
});
