import { test } from 'vitest';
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
