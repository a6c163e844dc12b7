import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFrames } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { crowdedDays } from './usual_events.ts';

/** How soon the next week is there, and how evenly its days and hours move, with 50 events a day. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, crowdedDays(50));
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('radio', { name: '周', exact: true }).click();
  await page.waitForTimeout(2_000);

  const times: number[] = [];
  for (let week = 0; week < 10; week++) {
    times.push(await page.evaluate(turnPage));
    await page.waitForTimeout(700);
  }
  printMedian('from a press on the next-week button to the painted week', times);

  const turn = async (x: number, y: number) => {
    await page.mouse.move(800, 500);
    for (let step = 0; step < 60; step++) {
      await page.mouse.wheel(step < 30 ? x : -x, step < 30 ? y : -y);
      await page.waitForTimeout(16);
    }
  };
  await measureFrames(page, 'through the hours', () => turn(0, 40));
  await measureFrames(page, 'through the days', () => turn(60, 0));
  await page.keyboard.down('Control');
  await measureFrames(page, 'hours that become higher and lower', () => turn(0, -6));
  await page.keyboard.up('Control');
  await measureFrames(page, 'an item dragged over the week', async () => {
    await page.mouse.move(700, 500);
    await page.mouse.down();
    for (let step = 0; step < 60; step++) await page.mouse.move(700 + 3 * step, 500 + step);
    await page.keyboard.press('Escape');
    await page.mouse.up();
  });
  await page.close();
  await app.stop();
};

async function turnPage(): Promise<number> {
  const start = performance.now();
  document.querySelector<HTMLElement>('button[aria-label="下一页"]')?.click();
  await new Promise(requestAnimationFrame);
  // A message comes after the frame that shows the week.
  const { port1, port2 } = new MessageChannel();
  await new Promise(resolve => {
    port1.onmessage = resolve;
    port2.postMessage(null);
  });
  return performance.now() - start;
}
