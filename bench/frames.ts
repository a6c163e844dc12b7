import type { Page } from 'playwright-core';
import { printMedian } from './harness.ts';

/** Measures the longest frame during some work, which begins with today in sight. */
export async function measureFrames(page: Page, name: string, work: () => Promise<unknown>): Promise<void> {
  await page.getByRole('button', { name: '回到今天' }).click();
  await page.waitForTimeout(500);
  await measureFramesHere(page, name, work);
}

/** Measures the longest frame during some work, which begins with what is in sight. */
export async function measureFramesHere(
  page: Page,
  name: string,
  work: () => Promise<unknown>,
): Promise<void> {
  const frames = await page.evaluateHandle(recordFrames);
  await work();
  await page.waitForTimeout(300);
  const times = await frames.evaluate(recorder => recorder.stop());
  const late = times.filter(time => time > 17).length / times.length;
  printMedian(`the longest frame, ${(100 * late).toFixed(1)} % above 17 ms: ${name}`, [Math.max(...times)]);
}

function recordFrames() {
  const times: number[] = [];
  let last = performance.now();
  let frame = requestAnimationFrame(function next(now) {
    times.push(now - last);
    last = now;
    frame = requestAnimationFrame(next);
  });
  return {
    stop() {
      cancelAnimationFrame(frame);
      return times;
    },
  };
}
