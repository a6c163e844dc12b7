import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../host/browser.ts';
import type { RunningApp } from './app.ts';

export interface PageOptions {
  app: RunningApp;
  width?: number;
  height?: number;
  /** A finger instead of a mouse, for which controls are larger. */
  hasTouch?: boolean;
  colorScheme?: 'light' | 'dark';
}

export const phone = { width: 390, height: 844, hasTouch: true };
export const desktop = { width: 1280, height: 800, hasTouch: false };

let browser: Promise<Browser> | undefined;

/** Opens the app in a new window of its own, with no cookies of other windows. */
export async function openPage(options: PageOptions): Promise<Page> {
  const { app, width, height, hasTouch, colorScheme = 'light' } = { ...desktop, ...options };
  browser ??= launchBrowser();
  const context = await (await browser).newContext({
    viewport: { width, height },
    hasTouch,
    colorScheme,
    locale: 'zh-CN',
    reducedMotion: 'reduce',
  });
  const page = await context.newPage();
  await page.goto(app.url);
  return page;
}

export async function closeBrowser(): Promise<void> {
  const open = browser;
  browser = undefined;
  await (await open)?.close();
}

/** Without a browser on this machine, Playwright looks for the one that it has downloaded itself. */
function launchBrowser(): Promise<Browser> {
  const executablePath = findBrowser();
  return chromium.launch(executablePath === undefined ? {} : { executablePath });
}
