/*
 * Moves cards in a grid by mouse, finger and keyboard and reads the result from where they lie on
 * the screen. The helper cards turns the layout into a line of numbers, and told reads what the
 * screen reports about the last press. Resting times are played on the page's clock. Points are
 * measured once and used again, so after a move another card may lie under the same point.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

interface Place {
  readonly x: number;
  readonly y: number;
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const cardOf = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
const told = (page: Page) => page.locator('output').textContent();

/** The cards as they lie, line by line. */
async function cards(page: Page): Promise<string> {
  const places = await page.getByRole('region').evaluateAll(cards =>
    cards.map(card => {
      const { top, left } = card.getBoundingClientRect();
      // The number is what follows the two characters of 卡片, so 卡片12 gives 12. The top edge is
      // rounded, or fractions of a pixel could tear one line of cards apart when sorting.
      return { number: card.ariaLabel?.slice(2), top: Math.round(top), left };
    }),
  );
  places.sort((a, b) => a.top - b.top || a.left - b.left);
  return places.map(({ number }) => number).join(' ');
}

/**
 * Gives the middle of the card in the window, or 0, 0 if it has no box.
 */
async function placeOf(page: Page, name: string): Promise<Place> {
  const { x = 0, y = 0, width = 0, height = 0 } = (await cardOf(page, name).boundingBox()) ?? {};
  return { x: x + width / 2, y: y + height / 2 };
}

test('a mouse lifts a card after a while, and at once while cards are arranged', async () => {
  const page = await openScreen('grid/主页', { hasOwnClock: true });
  await page.clock.install();
  await page.reload();
  const [first, last] = [await placeOf(page, '卡片1'), await placeOf(page, '卡片12')];
  const press = async ({ x, y }: Place, rest: number) => {
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.clock.runFor(rest);
  };
  const dragTo = ({ x, y }: Place) => page.mouse.move(x, y, { steps: 5 });

  // A press that moves at once is meant for what lies in the card.
  await press(first, 0);
  await dragTo(last);
  await page.mouse.up();
  // This is the untouched layout: cards are read by their top edges, and card 9 starts higher than
  // 7 and 8.
  expect(await cards(page)).toBe('1 2 3 4 5 6 9 7 8 10 11 12');
  // Half a second without moving opens the card's menu on release. The same rest followed by a
  // move lifts the card instead, as seen further down.
  await press(first, 500);
  await page.mouse.up();
  expect(await told(page)).toBe('卡片1的菜单');
  await cardOf(page, '卡片2').click({ button: 'right' });
  expect(await told(page)).toBe('卡片2的菜单');
  expect(await button(page, '完成').count()).toBe(0);

  // The card is let go in the moment in which it arrives.
  await press(first, 500);
  await dragTo(await placeOf(page, '卡片3'));
  await page.mouse.up();
  expect(await cards(page)).toBe('2 3 1 4 5 6 9 7 8 10 11 12');
  // Moving a card has switched to arranging, which 完成 shows. From here on a press needs no rest to
  // lift a card.
  expect(await button(page, '完成').count()).toBe(1);

  await press(await placeOf(page, '卡片2'), 0);
  await dragTo(last);
  await page.clock.runFor(100);
  // Escape comes while the button is still down and gives up the move, so letting go afterwards
  // changes nothing.
  await page.keyboard.press('Escape');
  await page.mouse.up();
  expect(await cards(page)).toBe('2 3 1 4 5 6 9 7 8 10 11 12');
  // Also while cards are arranged, a slow press without movement is meant for the button in the
  // card.
  await button(page, '卡片3').click({ delay: 300 });
  expect(await told(page)).toBe('按了卡片3');

  // Below the last card there is no grid any more.
  await page.locator('main').evaluate(view => view.scrollTo(0, view.scrollHeight));
  // Measured again, because scrolling has changed where the cards lie. Dropped below the grid,
  // card 11 goes to the very end.
  await press(await placeOf(page, '卡片11'), 0);
  await dragTo({ x: 1050, y: 795 });
  await page.mouse.up();
  expect(await cards(page)).toBe('2 3 1 4 5 6 9 7 8 10 12 11');
});

test('a finger scrolls, taps however slowly, and lifts a card after a short rest', async () => {
  const page = await openScreen('grid/主页', { ...phone, hasOwnClock: true });
  await page.clock.install();
  await page.reload();
  await button(page, '编辑').tap();
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  const press = async (place: Place, rest: number) => {
    await touch('touchStart', place);
    await page.clock.runFor(rest);
  };
  const drag = async (from: Place, to: Place) => {
    // Five moves along the line, like a real finger. A single jump would give the page no path to
    // follow.
    for (const step of [0.2, 0.4, 0.6, 0.8, 1])
      await touch('touchMove', { x: from.x + (to.x - from.x) * step, y: from.y + (to.y - from.y) * step });
    await touch('touchEnd');
  };
  const scrolled = () => page.locator('main').evaluate(({ scrollTop }) => scrollTop);
  const [first, third] = [await placeOf(page, '卡片1'), await placeOf(page, '卡片3')];

  for (const rest of [200, 700]) {
    const { x, y } = (await button(page, '卡片2').boundingBox()) ?? { x: 0, y: 0 };
    await press({ x: x + 20, y: y + 20 }, rest);
    await touch('touchEnd');
    await expect.poll(() => told(page)).toBe('按了卡片2');
    // Replaces the reported text, so the second round cannot pass on what the first one left
    // there.
    await button(page, '卡片1').tap();
  }

  // A rest of 200 ms is enough to lift the card, and the page must not scroll along.
  await press(third, 200);
  await drag(third, first);
  await expect.poll(() => cards(page)).toBe('3 2 1 4 5 6 9 7 8 10 11 12');
  expect(await scrolled()).toBe(0);

  // The same path without a rest scrolls the page and leaves the order alone.
  await press(third, 0);
  await drag(third, first);
  await expect.poll(scrolled).toBeGreaterThan(50);
  expect(await cards(page)).toBe('3 2 1 4 5 6 9 7 8 10 11 12');
});

test('the keyboard moves a card, which keeps the focus', async () => {
  const page = await openScreen('grid/月历', phone);
  await button(page, '编辑').tap();
  const card = page.getByRole('listitem', { name: '卡片1', exact: true });
  await card.press('Alt+Enter');
  // One step down leads from place 1 to place 3, and the page says so in words before Enter puts
  // the card down.
  await page.keyboard.press('ArrowDown');
  await page.getByText('卡片1，移到第3位').waitFor();
  await page.keyboard.press('Enter');
  expect(await cards(page)).toBe('2 3 1 4 5 6 7 8 9 10 11 12');
  // The card must keep the focus after moving, or the next key would go elsewhere.
  expect(await card.evaluate(element => element === document.activeElement)).toBe(true);
});
