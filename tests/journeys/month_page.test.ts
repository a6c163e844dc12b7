import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

/** The texts of the selected day, from top to bottom. */
const selectedTexts = (page: Page) =>
  page.evaluate(() => {
    const marker = document.querySelector('table + div > [aria-hidden]');
    const boxOf = (element: Element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return { middle: x + width / 2, top: y, bottom: y + height };
    };
    if (!marker) throw new Error('No day is selected');
    const texts = [...marker.children].filter(text => text.checkVisibility()).map(boxOf);
    return { marker: boxOf(marker), texts };
  });

const focusedDay = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));

test('days of a month are chosen with the pointer and with keys', async () => {
  const page = await openScreen('month_page/平常');
  const day = (name: string) => page.getByRole('gridcell', { name });
  const selected = page.getByRole('gridcell', { selected: true });
  const told = page.getByRole('status').filter({ hasText: '月' });

  await day('10月9日').click();
  expect(await selected.getAttribute('aria-label')).toContain('10月9日');
  expect(await told.textContent()).toBe('按 10月9日');
  // The marker shows the number again, where it stood before.
  const places = await page.getByText('9', { exact: true }).evaluateAll(numbers =>
    numbers.map(number => {
      const { x, y } = number.getBoundingClientRect();
      return [Math.round(x), Math.round(y)];
    }),
  );
  expect(places[1]).toEqual(places[0]);
  await day('10月21日').click({ button: 'right' });
  expect(await told.textContent()).toBe('菜单 10月21日');
  await day('10月21日').hover();
  await page.mouse.down();
  await page.mouse.move(700, 560);
  await page.mouse.up();
  expect(await selected.getAttribute('aria-label')).toContain('10月9日');

  await page.keyboard.press('ArrowDown');
  expect(await focusedDay(page)).toContain('10月28日');
  await page.keyboard.press('PageDown');
  expect(await focusedDay(page)).toContain('11月28日');
  await page.keyboard.press('Enter');
  expect(await told.textContent()).toBe('按 11月28日');
});

test('the texts of the selected day keep apart and stay inside its marker, however narrow it is', async () => {
  const page = await openScreen('month_page/圆点');
  for (const [view, width, count] of [
    ['圆点', 260, 3],
    ['圆点', 390, 3],
    ['班次天气与车票', 260, 3],
    ['班次天气与车票', 390, 3],
    ['班次天气与车票', 1280, 1],
  ] as const) {
    await page.setViewportSize({ width, height: 700 });
    await page.goto(new URL(`/gallery/month_page/${view}`, page.url()).href);
    await page.getByRole('gridcell', { selected: true }).waitFor();
    const { marker, texts } = await selectedTexts(page);
    expect(texts).toHaveLength(count);
    for (const [index, { top, bottom, middle }] of texts.entries()) {
      expect(middle).toBeCloseTo(marker.middle, 0);
      expect(top).toBeGreaterThanOrEqual((texts[index - 1]?.bottom ?? marker.top) - 0.5);
      expect(bottom).toBeLessThanOrEqual(marker.bottom + 0.5);
    }
    // Under the mouse its label says which train.
    if (view !== '圆点') await page.locator('td [title$="车票今日开售"]:visible').first().hover();
  }
});
