/*
 * Starts an app with 10,000 events and measures its list in two ways. First it switches seven
 * times between the year and the list and times the painting of today; then it turns the wheel
 * through a year in each direction and records the frames.
 */
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFrames } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { timeFromPress } from './painted.ts';
import { titleToday, usualEvents } from './usual_events.ts';

/** How soon the list shows today, and how evenly a year of it passes. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, usualEvents(10_000));
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(3_000);
  const [list, year] = ['日程', '年'].map(name => page.getByRole('radio', { name, exact: true }));
  const times: number[] = [];
  for (let run = 0; run < 7; run++) {
    if (list) times.push(await timeFromPress(page, list, titleToday));
    // Leaving the list makes the next press show it anew.
    await year?.click();
    await page.waitForTimeout(700);
  }
  printMedian('from a press on 日程 to the painted list', times);

  await list?.click();
  const shownMonth = async () => {
    const title = await page.getByRole('heading', { level: 1 }).innerText();
    const [year = 0, month = 0] = (title.match(/\d+/g) ?? []).map(Number);
    // Counts months without a break at the new year: December 2025 gives 24312 and January 2026
    // gives 24313.
    return 12 * year + month;
  };
  for (const [name, step] of [
    ['to later days', 1_000],
    ['to earlier days', -1_000],
  ] as const) {
    await measureFrames(page, `a year that passes ${name}`, async () => {
      await page.mouse.move(700, 500);
      const first = await shownMonth();
      // The title is read only after 20 turns of the wheel, so a pass may go somewhat beyond
      // twelve months.
      while (Math.abs((await shownMonth()) - first) < 12) {
        for (let count = 0; count < 20; count++) {
          await page.mouse.wheel(0, step);
          await page.waitForTimeout(16);
        }
      }
    });
  }
  await page.close();
  await app.stop();
};
