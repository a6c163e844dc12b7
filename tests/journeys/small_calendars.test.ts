import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage, openScreen, startApp } from '../harness/journey.ts';

async function openSamples(view: string): Promise<Page> {
  return openScreen(`small_calendars/${view}`);
}

const focusedName = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel);

test('a date is picked with the keyboard alone', async () => {
  const page = await openSamples('公历与农历');
  await expect.poll(() => focusedName(page)).toMatch(/^2023年3月22日/);

  // In a low window the weeks move along with the keyboard.
  await page.setViewportSize({ width: 640, height: 400 });
  await page.keyboard.press('ArrowDown');
  const { y = 400 } = (await page.locator(':focus').boundingBox()) ?? {};
  expect(y).toBeLessThan(300);
  await page.keyboard.press('ArrowUp');

  await page.keyboard.press('PageDown');
  await expect.poll(() => focusedName(page)).toMatch(/^2023年4月22日/);
  await page.getByRole('button', { name: '2023年4月，选择年月' }).press('Enter');
  await page.getByRole('option', { name: '4月', exact: true }).press('ArrowDown');
  await page.locator(':focus', { hasText: '8月' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '2023年8月，选择年月' }).waitFor();

  // What was only looked at is not picked.
  await page.getByRole('button', { name: '确定' }).press('Enter');
  const picked = { year: 2023, month: 3, day: 3, isLunar: true, isLeapMonth: false };
  await expect.poll(() => page.getByRole('status').first().innerText()).toBe(JSON.stringify(picked));
});

test('a small month turns with the wheel, and a day of the next month leads there', async () => {
  const page = await openSamples('小月历');
  // Other calendars on the page stand on the same month.
  const month = (name: string) => page.getByRole('grid', { name }).first();
  await month('2025年10月').hover();
  await page.mouse.wheel(0, 100);
  await month('2025年11月')
    .getByRole('button', { name: /^2025年12月3日/ })
    .click();

  const day = month('2025年12月').getByRole('button', { name: /^2025年12月3日/ });
  await expect.poll(() => day.getAttribute('aria-pressed')).toBe('true');
  await expect.poll(() => focusedName(page)).toMatch(/^2025年12月3日/);
});

test('beside the last month of the calendar there are no other days', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  await page.clock.install({ time: '2100-12-30T10:00:00' });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  const small = page.getByRole('complementary').getByRole('grid', { name: '2100年12月' });
  await small.getByRole('button', { name: /^2100年12月31日/ }).click();
  expect(await small.getByRole('button', { name: /^2101年/ }).count()).toBe(0);
});
