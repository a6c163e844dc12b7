import { expect, test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('a city has its summer time right after the computer slept, and stays on its card while the list changes', async () => {
  const page = await openPage({ app: await startApp(), path: '/gallery/clocks/设置', hasOwnClock: true });
  await page.clock.install({ time: '2027-03-28T00:58:00Z' });
  await page.reload();
  const card = page.getByRole('img').first();
  await page.getByRole('button', { name: '设置' }).first().click();
  await page.getByRole('button', { name: '显示城市，东京' }).click();
  await page.getByRole('menuitemradio', { name: '伦敦' }).click();
  await page.getByRole('button', { name: '伦敦的更多操作' }).click();
  await page.getByRole('menuitem', { name: '上移' }).click();

  // Escape leads out of the city first, then out of the settings.
  await page.getByRole('button', { name: '伦敦 Europe/London' }).click();
  await page.getByRole('heading', { name: '编辑城市' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('heading', { name: '世界时钟' }).waitFor();
  await page.keyboard.press('Escape');
  await expect
    .poll(() => card.getAttribute('aria-label'))
    .toMatch(/^伦敦，00:58:\d\d，3月28日 {2}周日，UTC\+00:00$/);

  await page.clock.pauseAt('2027-03-28T01:03:00Z');
  await page.clock.runFor(1_000);
  await expect.poll(() => card.getAttribute('aria-label')).toMatch(/^伦敦，02:03:.*UTC\+01:00 · 夏令时$/);
});
