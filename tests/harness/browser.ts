import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type LaunchOptions, type Page } from 'playwright-core';
import { findBrowser } from '../../host/browser.ts';
import type { RunningApp } from './app.ts';

export interface PageOptions {
  app: Pick<RunningApp, 'url'>;
  /** The path to begin with; the app's first page unless told. */
  path?: string;
  width?: number;
  height?: number;
  /** A finger instead of a mouse, for which controls are larger. */
  hasTouch?: boolean;
  colorScheme?: 'light' | 'dark';
  /** Whether the page needs a clock of its own, for journeys that set it: all tabs of a window share one. */
  hasOwnClock?: boolean;
}

export const phone = { width: 390, height: 844, hasTouch: true };
export const desktop = { width: 1280, height: 800, hasTouch: false };

/** How long a page may take, in milliseconds. A busy machine takes its time. */
export const patience = 60_000;

let browser: Promise<Browser> | undefined;
const windows = new Map<boolean, Promise<BrowserContext>>();

/**
 * Opens the app. Each start has a name of its own, so no page knows what another one has stored, and all can be tabs of
 * one window: a new window costs more than most journeys.
 */
export async function openPage(options: PageOptions): Promise<Page> {
  const { app, path = '/', width, height, hasTouch, colorScheme = 'light' } = { ...desktop, ...options };
  const { hasOwnClock = false } = options;
  const window = (!hasOwnClock && windows.get(hasTouch)) || openWindow(hasTouch);
  if (!hasOwnClock) windows.set(hasTouch, window);
  const page = await (await window).newPage();
  if (hasOwnClock) page.once('close', () => void page.context().close());
  else page.clock.install = () => Promise.reject(new Error('Open the page with hasOwnClock'));
  await page.setViewportSize({ width, height });
  await page.emulateMedia({ colorScheme });
  if (hasTouch) await hideScrollbars(page);
  const address = new URL(app.url);
  address.pathname = path;
  await page.goto(address.href);
  return page;
}

/** Hides the scrollbars: those of a phone take no room. */
async function hideScrollbars(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setScrollbarsHidden', { hidden: true });
}

async function openWindow(hasTouch: boolean): Promise<BrowserContext> {
  browser ??= launchBrowser();
  const window = await (await browser).newContext({ hasTouch, locale: 'zh-CN', reducedMotion: 'reduce' });
  window.setDefaultTimeout(patience);
  // With this page, the window stays when its last tab is closed.
  await window.newPage();
  return window;
}

export async function closeBrowser(): Promise<void> {
  const open = browser;
  browser = undefined;
  windows.clear();
  await (await open)?.close();
}

const options: LaunchOptions = {
  // There is a microphone that hums, and pages may use it.
  args: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream'],
  // Scrollbars are shown and take some room from a page, as on most desktops.
  ignoreDefaultArgs: ['--hide-scrollbars'],
};

/** The browser of this machine, else the one that Playwright keeps. */
export function browserOfTests(): string {
  return findBrowser() ?? chromium.executablePath();
}

export async function launchBrowser(): Promise<Browser> {
  const executablePath = browserOfTests();
  if (!existsSync(executablePath)) {
    const playwright = dirname(createRequire(import.meta.url).resolve('playwright-core/package.json'));
    spawnSync(process.execPath, [join(playwright, 'cli.js'), 'install', '--no-shell', 'chromium']);
  }
  try {
    return await chromium.launch({ ...options, executablePath });
  } catch (cause) {
    throw new Error(
      'No browser was found, and none could be fetched that runs here. Install Chromium, Chrome or Edge, or name one in CHROMIUM_PATH.',
      { cause },
    );
  }
}
