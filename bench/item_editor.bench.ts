/*
 * Opens the form for a new event 15 times, types a title into it and saves it. Both timed
 * functions run inside the page, so the times leave out the way between the bench and the browser.
 */
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { type Bench, printMedian } from './harness.ts';

/** How soon a new event can be typed, and how long each key takes while its words give it a date. */
export const bench: Bench = async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(1_000);
  const waits: number[] = [];
  const keys: number[] = [];
  for (let run = 0; run < 15; run++) {
    waits.push(await page.evaluate(openForm));
    keys.push(...(await page.evaluate(typeTitle)));
    await page.getByRole('button', { name: '保存' }).click();
    // The next round must not find the old form still open.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  printMedian('from a press on 新建日程 to the caret in the title', waits);
  printMedian('a key in the title, its dates and its draft included', keys);
  await page.close();
  await app.stop();
};

/**
 * Playwright sends the source of this function to the page, so it can use only what the page has.
 */
async function openForm(): Promise<number> {
  const buttons = [...document.querySelectorAll('button')];
  const start = performance.now();
  buttons.find(({ textContent }) => textContent === '新建日程')?.click();
  // Each timeout gives the page a turn to build the form and move the focus.
  while (document.activeElement?.ariaLabel !== '日程标题') await new Promise(resolve => setTimeout(resolve));
  return performance.now() - start;
}

async function typeTitle(): Promise<number[]> {
  const times: number[] = [];
  for (const key of '明天晚上8点到10点在三楼和老张讨论每周三的例会') {
    const start = performance.now();
    document.execCommand('insertText', false, key);
    // The time includes what the key changes on the screen.
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
    // Lets a frame pass between two keys, outside the measured time.
    await new Promise(requestAnimationFrame);
  }
  return times;
}
