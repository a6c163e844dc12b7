import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

const focusedDay = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('aria-label'));

test('days of a month are chosen with the pointer and with keys', async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.goto(new URL('/gallery/month_page/平常', app.url).href);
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
