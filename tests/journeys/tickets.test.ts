/*
 * A phone-sized ticket calendar is turned back by button and forward by arrow keys, while its
 * height and its focus are watched.
 */
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

test('the month is as high as its weeks, and the keys lead on to the next one', async () => {
  const page = await openScreen('tickets/国庆', phone);
  const details = page.getByText('开售日');
  const top = async () => Math.round((await details.boundingBox())?.y ?? 0);
  await details.waitFor();
  // August 2027 begins on a Sunday and so needs six rows from Monday to Sunday, which pushes this
  // text down.
  const topOfFiveWeeks = await top();

  await page.getByRole('button', { name: '上个月' }).click();
  await page.getByRole('heading', { name: '2027年8月' }).waitFor();
  // This month has no heading for a holiday, but one more week.
  await expect.poll(top).toBeGreaterThan(topOfFiveWeeks + 20);

  // End leads from Tuesday the 17th to Sunday the 22nd; two weeks down, past the 29th, is the 5th
  // of September.
  await page.getByRole('button', { name: /^2027年8月17日/ }).press('End');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label')))
    .toBe('2027年9月5日开售，2027年9月19日出发');
  await page.getByRole('heading', { name: '2027年9月' }).waitFor();
});
