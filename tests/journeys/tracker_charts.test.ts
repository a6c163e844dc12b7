import { expect, test } from 'vitest';
import { openScreen } from '../harness/journey.ts';

test('the arrow keys lead through lines and bars, and each figure is read out', async () => {
  const page = await openScreen('tracker_stats/多种单位');
  for (const type of ['折线图', '柱状图']) {
    await page.getByRole('radio', { name: type }).press('Space');
    await page.keyboard.press('Tab');
    for (const figure of ['2026-03-01，10', '2026-03-02，0', '2026-03-03，9']) {
      await page.keyboard.press('ArrowRight');
      await page.getByRole('img', { name: figure, exact: true }).waitFor();
    }
  }
});

test('without motion, too, the line leads through its points', async () => {
  const page = await openScreen('tracker_stats/多种单位');
  const line = page.locator('path[class*="LineChart-line"]');
  const point = page.locator('circle[class*="LineChart-mark"]').first();
  const [x, y] = [await point.getAttribute('cx'), await point.getAttribute('cy')].map(Number);
  const start = /^M([\d.]+),([\d.]+)/.exec((await line.getAttribute('d')) ?? '');
  expect([Number(start?.[1]), Number(start?.[2])]).toEqual([
    expect.closeTo(x ?? 0, 1),
    expect.closeTo(y ?? 0, 1),
  ]);
});
