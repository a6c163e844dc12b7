/*
 * Opens a calendar's menu, picks another colour and closes it with the keyboard alone, then
 * compares the border of its checkbox.
 */
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('a calendar takes another colour with keys alone', async () => {
  const page = await openScreen('calendars/许多日历');
  const row = page.getByRole('listitem').filter({ hasText: '待办事项' }).first();
  const colour = () => row.getByRole('checkbox').evaluate(box => getComputedStyle(box).borderColor);
  const former = await colour();
  await row.getByRole('button', { name: '管理待办事项' }).focus();
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem').first().waitFor();
  // Tab leaves the menu's entries for the colours, where the arrow picks the next one. Escape then
  // closes the menu without undoing the choice.
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await page.getByRole('menuitem').first().waitFor({ state: 'hidden' });
  expect(await colour()).not.toBe(former);
});
