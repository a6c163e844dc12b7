import type { Page } from 'playwright-core';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFramesHere } from './frames.ts';
import type { Bench } from './harness.ts';
import { usualEvents } from './usual_events.ts';

/** How long the window stands still when somebody looks again on the next morning. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, usualEvents(10_000));
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  for (const tab of ['月历', '日程', '待办']) {
    await page.getByRole('navigation').getByRole('button', { name: tab, exact: true }).click();
    await page.waitForTimeout(2_000);
    await leave(page);
    await measureFramesHere(page, `coming back to ${tab}`, () => page.evaluate(comeBackNextDay));
  }
  await page.close();
  await app.stop();
};

async function leave(page: Page): Promise<void> {
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await page.waitForTimeout(500);
}

function comeBackNextDay(): void {
  const now = Date.now.bind(Date);
  Date.now = () => now() + 24 * 3_600_000;
  Object.defineProperty(document, 'hidden', { configurable: true, value: false });
  document.dispatchEvent(new Event('visibilitychange'));
}
