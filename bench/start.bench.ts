import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { findBrowser } from '../host/browser.ts';
import { root } from '../scripts/steps/run_tool.ts';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { type Bench, printMedian } from './harness.ts';
import { whenPainted } from './painted.ts';
import { titleToday, usualEvents } from './usual_events.ts';

const runs = 7;
const executablePath = findBrowser() ?? chromium.executablePath();

/** How long a person waits for today's events. */
export const bench: Bench = async () => {
  for (const count of [1_000, 10_000, 50_000]) {
    console.log(`  ${count.toLocaleString('en')} events, every tenth repeating`);
    await withFolder(async data => {
      await writeFile(join(data, 'preferences.json'), JSON.stringify({ policiesAccepted: true }));
      await addEvents(data, usualEvents(count));
      await measurePage(data);
      await measureCommand(data);
    });
  }
};

/** From the first byte of the page. */
async function measurePage(data: string): Promise<void> {
  const [first, next, again]: [number[], number[], number[]] = [[], [], []];
  const app = await startApp({ data });
  for (let run = 0; run < runs; run++) {
    await withFolder(async profile => {
      await withBrowser(profile, async page => first.push(await timeOf(page, () => page.goto(app.url))));
      await app.restart();
      await withBrowser(profile, async page => {
        next.push(await timeOf(page, () => page.goto(app.url)));
        again.push(await timeOf(page, () => page.reload()));
      });
    });
  }
  await app.stop();
  printMedian('from the page to the events of today, in a new browser profile', first);
  printMedian('the same at the next start', next);
  printMedian('the same when the page is loaded again', again);
}

async function withBrowser(profile: string, work: (page: Page) => Promise<unknown>): Promise<void> {
  const window = await chromium.launchPersistentContext(profile, {
    executablePath,
    viewport: { width: 1280, height: 800 },
    locale: 'zh-CN',
  });
  await window.addInitScript(`painted = (${whenPainted})('${titleToday}')`);
  const [page = await window.newPage()] = window.pages();
  await work(page);
  await window.close();
}

async function timeOf(page: Page, load: () => Promise<unknown>): Promise<number> {
  await load();
  return page.evaluate(async () => {
    const [navigation] = performance.getEntriesByType('navigation');
    const painted = await Reflect.get(window, 'painted');
    return painted - (navigation as PerformanceNavigationTiming).responseStart;
  });
}

/** From the start of the command that `npm start` runs, with a window that nobody sees. */
async function measureCommand(data: string): Promise<void> {
  const times: number[] = [];
  await withFolder(async folder => {
    const browser = join(folder, 'browser');
    const script = `#!/bin/sh\nexec '${executablePath}' --headless --remote-debugging-port=0 "$@"\n`;
    await writeFile(browser, script, { mode: 0o700 });
    const port = join(data, 'window', 'DevToolsActivePort');
    for (let run = 0; run < runs; run++) {
      await rm(port, { force: true });
      const start = performance.now();
      const app = spawn(process.execPath, [join(root, 'scripts/start.mjs'), '--data', data], {
        stdio: 'ignore',
        env: { ...process.env, CHROMIUM_PATH: browser },
      });
      const ended = once(app, 'exit');
      const page = await Promise.race([connect(port), ended]);
      if (Array.isArray(page)) throw new Error('The app did not start');
      await page.evaluate(whenPainted, titleToday);
      times.push(performance.now() - start);
      app.kill();
      await ended;
    }
  });
  printMedian('from npm start to the events of today', times);
}

/** Finds the page by the port that its browser writes into this file. */
async function connect(file: string): Promise<Page> {
  let port = '';
  while (!port) {
    await wait(5);
    [port = ''] = (await readFile(file, 'utf8').catch(() => '')).split('\n');
  }
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The window has no page');
  await page.waitForURL(/^http/, { waitUntil: 'commit' });
  return page;
}

async function withFolder(work: (folder: string) => Promise<void>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-bench-'));
  await work(folder);
  // Its browser may still be writing.
  await rm(folder, { recursive: true, force: true, maxRetries: 20 });
}
