/*
 * Measures how long a start takes until today's events are painted, for three amounts of data. A
 * page of one line gives the base time of the browser; then the app's page is timed in new and
 * used browser profiles, and at last the whole start command. Browsers are started as processes of
 * their own and found through the port file that they write into their profile. The times come
 * from the paint entries that the page itself records, so the waits in between do not add to them.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { root } from '../scripts/steps/run_tool.ts';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { browserOfTests } from '../tests/harness/browser.ts';
import { type Bench, printMedian } from './harness.ts';
import { titleToday, usualEvents } from './usual_events.ts';

const runs = 5;
/** Milliseconds for all that a browser or a page does at first. */
const restTime = 2_000;
const executablePath = browserOfTests();

/** How long a person waits for today's events. */
export const bench: Bench = async () => {
  await measureBrowser();
  for (const count of [1_000, 10_000, 50_000]) {
    console.log(`  ${count.toLocaleString('en')} events, every tenth repeating`);
    await withFolder(async data => {
      // Accepted policies let the page go straight to the events, without a button to press.
      await writeFile(join(data, 'preferences.json'), JSON.stringify({ policiesAccepted: true }));
      // The events are stored before either measurement starts the app on this folder.
      await addEvents(data, usualEvents(count));
      await measurePage(data);
      await measureCommand(data);
    });
  }
};

/** Measures a page of one line. All times below hold that much, and no app can change it. */
async function measureBrowser(): Promise<void> {
  const server = createServer((_, response) => {
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.end(`<!doctype html><p>${titleToday}`);
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const [page, start]: [number[], number[]] = [[], []];
  await withFolder(async profile => {
    for (let run = 0; run < runs; run++) {
      const begin = Date.now();
      await withBrowser(
        profile,
        async port => {
          const { fromFirstByte, instant } = await readTimes(port);
          page.push(fromFirstByte);
          // Both are milliseconds since 1970, so they can be subtracted although one comes from
          // the page and the other from this process.
          start.push(instant - begin);
        },
        address,
      );
    }
  });
  server.close();
  printMedian('from a page of one line to its text', page);
  printMedian('from the start of the browser to that text', start);
}

/** Measures from the first byte of the page. */
async function measurePage(data: string): Promise<void> {
  const [first, next, again]: [number[], number[], number[]] = [[], [], []];
  const app = await startApp({ data });
  for (let run = 0; run < runs; run++) {
    // A new profile for each run makes the first visit one without a cache. The second browser
    // uses the same profile, and so finds what the first one stored.
    await withFolder(async profile => {
      await withBrowser(profile, async port => {
        // The tab is opened in a browser that already rests, so that its own start does not slow
        // the page.
        await openTab(port, app.url);
        first.push((await readTimes(port)).fromFirstByte);
      });
      await app.restart();
      await withBrowser(profile, async port => {
        await openTab(port, app.url);
        next.push((await readTimes(port)).fromFirstByte);
        // The reload is put off by half a second, so that the connection is closed before it
        // begins and the new page loads unwatched.
        await withPage(port, page => page.evaluate(() => void setTimeout(() => location.reload(), 500)));
        again.push((await readTimes(port)).fromFirstByte);
      });
    });
  }
  await app.stop();
  printMedian('from the page to the events of today, in a new browser profile', first);
  printMedian('the same at the next start', next);
  printMedian('the same when the page is loaded again', again);
}

/** Measures from the start of the command that `npm start` runs, with a window that nobody sees. */
async function measureCommand(data: string): Promise<void> {
  const times: number[] = [];
  await withFolder(async folder => {
    const browser = join(folder, 'browser');
    // The app starts this script as its browser. It adds a headless mode and a free debugging port
    // to the arguments that the app passes on.
    const script = `#!/bin/sh\nexec '${executablePath}' --headless --remote-debugging-port=0 "$@"\n`;
    await writeFile(browser, script, { mode: 0o700 });
    for (let run = 0; run < runs; run++) {
      // A file left from the run before would give a port where nobody answers any more.
      await rm(portFile(join(data, 'window')), { force: true });
      const start = Date.now();
      const app = spawn(process.execPath, [join(root, 'scripts/start.mjs'), '--data', data], {
        stdio: 'ignore',
        env: { ...process.env, CHROMIUM_PATH: browser },
      });
      // Listened for from the beginning, so that an early exit is not missed. The same promise
      // serves for the end of the run.
      const ended = once(app, 'exit');
      const port = await Promise.race([readPort(join(data, 'window')), ended]);
      // The port is a string, while the exit event gives an array; anything but a string means
      // that the app ended first.
      if (typeof port !== 'string') throw new Error('The app did not start');
      times.push((await readTimes(port)).instant - start);
      app.kill();
      // The next run uses the same data folder, so this app must be gone first.
      await ended;
    }
  });
  printMedian('from npm start to the events of today', times);
}

/**
 * Runs a browser with the given profile for the length of the work. The order matters: the old
 * port file goes before the start, the browser then rests for two seconds, and the work begins
 * after that. It returns when the process has ended, so the profile is free for another browser.
 */
async function withBrowser(
  profile: string,
  work: (port: string) => Promise<void>,
  address = 'about:blank',
): Promise<void> {
  const options = ['--headless', '--remote-debugging-port=0', '--window-size=1280,800', '--no-first-run'];
  // Chromium starts for the superuser only without its sandbox.
  if (process.getuid?.() === 0) options.push('--no-sandbox');
  await rm(portFile(profile), { force: true });
  const browser = spawn(executablePath, [...options, `--user-data-dir=${profile}`, address], {
    stdio: 'ignore',
  });
  const ended = once(browser, 'exit');
  const port = await readPort(profile);
  await wait(restTime);
  await work(port);
  browser.kill();
  await ended;
}

async function openTab(port: string, address: string): Promise<void> {
  // The browser's debugging interface opens the tab, so nothing is attached to the page while it
  // loads.
  await fetch(`http://127.0.0.1:${port}/json/new?${address}`, { method: 'PUT' });
}

/**
 * When the page first showed more than its colour: that is the month with its events. The browser is asked afterwards,
 * since one that is watched needs a quarter of a second more for a new page.
 */
async function readTimes(
  port: string,
): Promise<{ readonly fromFirstByte: number; readonly instant: number }> {
  await wait(restTime);
  return withPage(port, async page => {
    // Makes sure that the events are there at all; the time itself is read from the paint entry
    // below.
    await page.getByText(titleToday).first().waitFor();
    return page.evaluate(() => {
      const [navigation] = performance.getEntriesByType('navigation');
      const [painted] = performance.getEntriesByName('first-contentful-paint');
      if (!painted) throw new Error('The page has shown nothing');
      return {
        fromFirstByte: painted.startTime - (navigation as PerformanceNavigationTiming).responseStart,
        instant: performance.timeOrigin + painted.startTime,
      };
    });
  });
}

async function withPage<T>(port: string, work: (page: Page) => Promise<T>): Promise<T> {
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const pages = browser.contexts().flatMap(context => context.pages());
  // Passes over the blank tab with which the browser may have started.
  const page = pages.find(shown => shown.url().startsWith('http'));
  if (!page) throw new Error('The window has no page');
  const result = await work(page);
  // For a browser that was connected to, this ends the connection and leaves the process running,
  // so the same port can be used again.
  await browser.close();
  return result;
}

async function readPort(profile: string): Promise<string> {
  let port = '';
  while (!port) {
    await wait(5);
    // A missing or empty file gives an empty port, and the loop looks again after 5 ms. The port
    // is the first line of the file.
    [port = ''] = (await readFile(portFile(profile), 'utf8').catch(() => '')).split('\n');
  }
  return port;
}

/** The file into which the browser writes the port where it answers. */
function portFile(profile: string): string {
  return join(profile, 'DevToolsActivePort');
}

/**
 * Lends a new temporary folder to the work and removes it afterwards, so whatever uses the folder
 * should have ended by the time the work returns.
 */
async function withFolder(work: (folder: string) => Promise<void>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-bench-'));
  await work(folder);
  // The browser may still be writing there.
  await rm(folder, { recursive: true, force: true, maxRetries: 20 });
}
