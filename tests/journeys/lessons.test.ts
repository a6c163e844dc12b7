/*
 * Opens a single lesson view from the gallery and steps its clock over noon and midnight, where
 * the text has to change without a reload.
 */
import { expect, test } from 'vitest';
import { openPage, phone, startApp } from '../harness/journey.ts';

test('the next lesson follows the clock of its term: when it begins, when it ends and at midnight', async () => {
  const path = '/gallery/lessons/下一节课';
  const page = await openPage({ app: await startApp(), path, ...phone, hasOwnClock: true });
  await page.clock.install({ time: '2027-03-03T11:58:00+08:00' });
  await page.reload();
  const status = page.getByRole('button', { name: '大学英语' });
  await status.waitFor();
  for (const [time, text] of [
    ['2027-03-03T11:59:59+08:00', '下一节 · 今天 12:00'],
    ['2027-03-03T12:00:01+08:00', '正在上课'],
    ['2027-03-03T23:59:01+08:00', '下一节 · 明天 12:00'],
    ['2027-03-04T00:00:01+08:00', '下一节 · 今天 12:00'],
  ] as const) {
    // The clock can only jump forward, so the times in the list must ascend.
    await page.clock.pauseAt(time);
    await expect.poll(() => status.textContent()).toContain(text);
  }
});
