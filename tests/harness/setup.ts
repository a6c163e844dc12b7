import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { chromium } from 'playwright-core';
import { findBrowser } from '../../host/browser.ts';
import { buildApp } from '../../scripts/build.mjs';

/** Once before all journeys: a browser, and one build that all of them use. */
export async function setup(): Promise<void> {
  ensureBrowser();
  process.env.APP_BUILD = await buildApp();
}

function ensureBrowser(): void {
  if (findBrowser() !== undefined || existsSync(chromium.executablePath())) return;
  const playwright = createRequire(import.meta.url).resolve('playwright-core/cli.js');
  const { status } = spawnSync(process.execPath, [playwright, 'install', 'chromium-headless-shell']);
  if (status === 0) return;
  throw new Error(
    'No browser was found, and none could be downloaded. Install Chromium, Chrome or Edge, or name one in CHROMIUM_PATH.',
  );
}
