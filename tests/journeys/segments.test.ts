/*
 * Tries switchers, tabs and a draggable row on sample screens, by keyboard, mouse and wheel. What
 * slides or scrolls takes time, so its end state is polled, while states that must hold at once
 * are read a single time. The last test records the transitions of a tab list from the first
 * moment of a page load.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

async function openSamples(): Promise<Page> {
  return openScreen('controls/分段与下拉');
}

test('a switcher works by keyboard, and its menu holds what has no room', async () => {
  const page = await openSamples();
  const switchers = page.getByRole('radiogroup', { name: '待办分组' });
  // The samples share one group name, and the third is the one without room for all choices. The
  // first serves below to show that a choice made in the third reaches it as well.
  const narrow = switchers.nth(2);
  const choices = () => narrow.getByRole('radio').evaluateAll(found => found.map(one => one.ariaLabel));
  await expect.poll(choices).toEqual(['日期', '优先级', '清单', '标签']);

  await narrow.getByRole('radio', { name: '日期' }).focus();
  await page.keyboard.press('ArrowRight');
  expect(await narrow.getByRole('radio', { name: '优先级' }).isChecked()).toBe(true);
  // Tab leaves the radios for the button of the menu. The choice made there gets a place in the
  // row: 四象限 comes in after 日期 and 优先级, and 清单 and 标签 leave it.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('menuitemradio', { name: '四象限' }).click();
  expect(await switchers.first().getByRole('radio', { name: '四象限' }).isChecked()).toBe(true);
  expect(await choices()).toEqual(['日期', '优先级', '四象限']);
});

test('tabs and their pages move together', async () => {
  const page = await openSamples();
  const tabs = page.getByRole('tablist', { name: '日期计算' });
  const chosen = () => tabs.locator('[aria-selected=true]').innerText();
  await tabs.getByRole('tab', { name: '日期间隔' }).focus();
  await page.keyboard.press('End');
  expect(await chosen()).toBe('公农历换算');

  const shown = page.getByRole('tabpanel', { name: '公农历换算' });
  // The panel slides in, and the wheel has to turn over it, so its left edge must first be near
  // that of the window.
  await expect.poll(() => shown.evaluate(panel => panel.getBoundingClientRect().left)).toBeLessThan(100);
  await shown.hover();
  await page.mouse.wheel(-300, 0);
  await expect.poll(chosen).toBe('日期推算');
});

test('an ordinary mouse drags a row to its end and turns it with its wheel, unless that scrolls the page', async () => {
  const page = await openSamples();
  const first = page.getByRole('button', { name: '日期', exact: true }).last();
  const last = page.getByRole('button', { name: '四象限', exact: true });
  // Tests what lies topmost at the button's middle. A button that is cut off by its row, covered
  // or outside the window counts as unseen, although it is in the page.
  const isSeen = () =>
    last.evaluate(button => {
      const { left, top, width, height } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    });
  await first.hover();
  await page.mouse.wheel(0, 240);
  await expect.poll(isSeen).toBe(true);
  await page.mouse.wheel(0, -240);
  await expect.poll(isSeen).toBe(false);

  const { x = 0, y = 0 } = (await first.boundingBox()) ?? {};
  // The drag starts 200 pixels to the right of the first button's edge and ends at that edge.
  // Letting go must not count as a press, hence the check that no menu has opened.
  await page.mouse.move(x + 200, y + 10);
  await page.mouse.down();
  await page.mouse.move(x, y + 10, { steps: 4 });
  await page.mouse.up();
  expect(await isSeen()).toBe(true);
  expect(await page.getByRole('menu').count()).toBe(0);
  await page.mouse.wheel(0, -240);
  await expect.poll(isSeen).toBe(false);

  // The page brings the row to where the mouse rests.
  await page.mouse.move(x + 20, y - 50);
  await page.evaluate(() => scrollBy(0, 60));
  await first.and(page.locator(':hover')).waitFor();
  await page.mouse.wheel(0, 240);
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(60);
  expect(await isSeen()).toBe(false);
});

test('tabs with the width of their content have it at once', async () => {
  const page = await openScreen('create_item/日程');
  // Without motion there may be no transition to record, and the empty list below would prove
  // nothing.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  // An init script runs before the page's own scripts, but from the next load on, hence the
  // reload. So the listener is there before the tabs are first laid out.
  await page.addInitScript(() => {
    const glides: string[] = [];
    Reflect.set(window, 'glides', glides);
    addEventListener('transitionrun', ({ target, propertyName }) => {
      if (target instanceof Element && target.role === 'tablist') glides.push(propertyName);
    });
  });
  const glides = () => page.evaluate(() => Reflect.get(window, 'glides'));
  await page.reload();
  const tabs = page.getByRole('tablist').getByRole('tab');
  await tabs.first().waitFor();
  expect(await glides()).toEqual([]);
  // A press does make the tabs glide, which shows that the listener works and that the empty list
  // above meant something.
  await tabs.last().click();
  await expect.poll(glides).not.toEqual([]);
});
