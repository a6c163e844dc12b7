/*
 * Finds out how much code of each source module has run by the first painted frame. It makes an
 * unminified build with source maps, opens the app once to get past the consent, and loads it
 * again in a second page under precise coverage. The covered characters are then charged to source
 * files through the maps. Modules under src/ with a small used share are grouped by folder and
 * printed.
 */
import { execFile } from 'node:child_process';
import { cp, mkdtemp, readFile, rm } from 'node:fs/promises';
import { SourceMap } from 'node:module';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { buildApp } from '../scripts/build.mjs';
import { root } from '../scripts/steps/run_tool.ts';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import type { Bench } from './harness.ts';
import { titleToday, usualEvents } from './usual_events.ts';

/** Of a module that has only said what it is, less than this share was used: none of its functions has run. */
const leastShare = 0.3;

/**
 * Both figures count characters of built code, summed over the lines that belong to the path, so
 * used is at most size.
 */
interface Module {
  readonly path: string;
  size: number;
  used: number;
}

/** Which modules the first page reads though its first frame does not need them, largest folders first. */
export const bench: Bench = async () => {
  const modules = await withReadableBuild(async build => {
    process.env.APP_BUILD = build;
    const app = await startApp();
    await addEvents(app.dataDir, usualEvents(1_000));
    const first = await openPage({ app });
    await first.getByRole('button', { name: '同意并继续' }).click();
    await first.getByText(titleToday).first().waitFor();
    await first.goto('about:blank');
    // A page of the same context shares its browser storage with the first one.
    const page = await first.context().newPage();
    const modules = await modulesUntilPainted(page, app.url, join(build, 'front/assets'));
    await first.close();
    await app.stop();
    return modules;
  });
  const own = modules.filter(({ path }) => path.startsWith('src/'));
  // A module of size 0 gives NaN here, which is not less than the share, so it is left out.
  const idle = own.filter(({ size, used }) => used / size < leastShare);
  console.log(
    `${kilobytes(modules)} KB read, before minifying; ${kilobytes(idle)} KB of it in idle modules:`,
  );
  const folders = new Map<string, Module[]>();
  for (const module of idle) {
    // The path src/events/store/a.ts counts for the folder events/store and is listed as a.ts.
    const folder = module.path.split('/').slice(1, 3).join('/');
    folders.set(folder, [...(folders.get(folder) ?? []), module]);
  }
  for (const [folder, files] of [...folders].sort(([, a], [, b]) => sizeOf(b) - sizeOf(a)).slice(0, 50)) {
    const names = files.sort((a, b) => b.size - a.size).map(({ path }) => path.split('/').slice(3).join('/'));
    console.log(`${kilobytes(files)} KB  ${folder}: ${names.slice(0, 8).join(' ')}`);
  }
};

async function withReadableBuild<T>(work: (build: string) => Promise<T>): Promise<T> {
  const build = await mkdtemp(join(root, 'dist/readable-'));
  try {
    await cp(join(await buildApp(), 'host'), join(build, 'host'), { recursive: true });
    // Several builds may run at a time: each has a folder of its own.
    const vite = [
      'node_modules/vite/bin/vite.js',
      'build',
      '--bypass-lock',
      '--minify',
      'false',
      '--sourcemap',
    ];
    await promisify(execFile)(process.execPath, [...vite, '--outDir', join(build, 'front')], {
      cwd: root,
      env: { ...process.env, NODE_ENV: 'production' },
    });
    // Without this await the folder would be removed while the work still uses it.
    return await work(build);
  } finally {
    await rm(build, { recursive: true });
  }
}

/** Loads the page and stops it at its first frame. */
async function modulesUntilPainted(page: Page, address: string, folder: string): Promise<readonly Module[]> {
  const devTools = await page.context().newCDPSession(page);
  // The debugger statement halts the page once the paint is reported; buffered also delivers a
  // paint that came before the observer.
  await page.addInitScript(`new PerformanceObserver(list => {
    if (list.getEntriesByName('first-contentful-paint').length > 0) debugger;
  }).observe({ type: 'paint', buffered: true });`);
  await devTools.send('Profiler.enable');
  await devTools.send('Profiler.startPreciseCoverage', { callCount: false, detailed: true });
  await devTools.send('Debugger.enable');
  // The listener is there before the navigation starts, so the pause cannot be missed. The
  // navigation is not awaited, because the halted page may never finish loading.
  const painted = new Promise(resolve => devTools.once('Debugger.paused', resolve));
  void page.goto(address).catch(() => {});
  await painted;
  // Taken while the page stands still; disabling the debugger first would let later code run and
  // count as used.
  const { result } = await devTools.send('Profiler.takePreciseCoverage');
  await devTools.send('Debugger.disable');
  const modules = new Map<string, Module>();
  for (const { url, functions } of result) {
    const file = join(folder, url.split('/').at(-1) ?? '');
    const map = await readFile(`${file}.map`, 'utf8').catch(() => null);
    // Scripts without a source map beside them are skipped.
    if (map === null) continue;
    const code = await readFile(file, 'utf8');
    const used = new Uint8Array(code.length).fill(1);
    for (const { count, startOffset, endOffset } of functions.flatMap(({ ranges }) => ranges)) {
      // Later ranges overwrite earlier ones: 0 to 100 that ran, then 40 to 60 that did not, leaves
      // 80 used characters.
      used.fill(count > 0 ? 1 : 0, startOffset, endOffset);
    }
    addLines(code, used, new SourceMap(JSON.parse(map)), modules);
  }
  return [...modules.values()];
}

/**
 * Charges each built line as a whole to one source file. A line without a source of its own goes
 * to the path found last.
 */
function addLines(code: string, used: Uint8Array, map: SourceMap, modules: Map<string, Module>): void {
  let path = '';
  let offset = 0;
  for (const [index, line] of code.split('\n').entries()) {
    const entry = map.findEntry(index, 200);
    // Cuts what precedes the first src/ or node_modules/, so ../../src/a.ts becomes src/a.ts,
    // while a src folder inside a package keeps its node_modules/ prefix.
    if ('originalSource' in entry) path = entry.originalSource.replace(/^.*?(?=(src|node_modules)\/)/, '');
    const module = modules.get(path) ?? { path, size: 0, used: 0 };
    modules.set(path, module);
    module.size += line.length;
    for (const byte of used.subarray(offset, offset + line.length)) module.used += byte;
    // The one more is the line break that split removed; without it the offsets would drift from
    // the coverage.
    offset += line.length + 1;
  }
}

function sizeOf(modules: readonly Module[]): number {
  return modules.reduce((sum, { size }) => sum + size, 0);
}

function kilobytes(modules: readonly Module[]): string {
  return (sizeOf(modules) / 1e3).toFixed(0).padStart(5);
}
