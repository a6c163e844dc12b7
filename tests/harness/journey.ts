import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import * as appProcess from './app.ts';
import * as browser from './browser.ts';

export { desktop, phone } from './browser.ts';

/** Starts the app for the running test, which ends it. */
export async function startApp(options?: appProcess.AppOptions): Promise<appProcess.RunningApp> {
  const app = await appProcess.startApp(options);
  onTestFinished(app.stop);
  return app;
}

/** Opens one view of the gallery, such as `controls/颜色`, in an app of its own. */
export async function openScreen(view: string, options?: Omit<browser.PageOptions, 'app'>): Promise<Page> {
  return openPage({ ...options, app: await startApp(), path: `/gallery/${view}` });
}

/** Opens a page for the running test. The test fails if the page lets an error escape; a failed one leaves a picture. */
export async function openPage(options: browser.PageOptions): Promise<Page> {
  const page = await browser.openPage(options);
  const errors: Error[] = [];
  page.on('pageerror', error => errors.push(error));
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') await page.screenshot({ path: `shots/failed/${task.name}.png` });
    await page.close();
    expect(errors).toEqual([]);
  });
  return page;
}

/**
 * Waits for the page of a tab. The tab is marked at once when it is pressed; until its page follows, the last one is
 * still there.
 */
export async function tabOpened(page: Page): Promise<void> {
  await page.locator('nav[aria-busy=false]').waitFor({ state: 'attached' });
}
