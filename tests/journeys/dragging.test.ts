/*
 * Moves a card between the columns of a board with keys alone, in a window of 600 pixels.
 * Alt+Enter picks it up, arrows choose the column, and Escape or Enter ends the move.
 */
import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('the keyboard moves what a mouse can drag, also past the edge of the window', async () => {
  const page = await openScreen('controls/拖动', { width: 600, height: 500 });
  const cards = (column: string) => page.getByRole('region', { name: column }).getByRole('listitem');
  const told = page.getByRole('status').filter({ hasText: '买菜' });

  await cards('收集箱').first().press('Alt+Enter');
  await page.keyboard.press('ArrowRight');
  expect(await told.textContent()).toBe('1 买菜，移到工作');
  await page.keyboard.press('Escape');
  expect(await cards('工作').count()).toBe(0);

  await cards('收集箱').first().press('Alt+Enter');
  // Two steps lead from 收集箱 past 工作 to 家庭.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect.poll(() => cards('家庭').allTextContents()).toEqual(['1 买菜']);
});
