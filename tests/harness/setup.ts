import { buildApp } from '../../scripts/build.mjs';
import { launchBrowser } from './browser.ts';
import { journeyEnvironment } from './demo_account.ts';

/**
 * Prepares all journeys, once before them: makes sure of a browser that works, and builds the app that all of them use.
 */
export async function setup(): Promise<void> {
  const browser = await launchBrowser();
  await browser.close();
  process.env.APP_BUILD = await buildApp(journeyEnvironment);
}
