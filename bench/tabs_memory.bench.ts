import { readFile } from 'node:fs/promises';
import type { CDPSession, Page } from 'playwright-core';
import { startApp } from '../tests/harness/app.ts';
import { launchBrowser } from '../tests/harness/browser.ts';
import type { Bench } from './harness.ts';

/** 日历 first, which is where the app begins, and last, to which people return. */
const tabs = ['日程', '我的主页', '月历', '待办', '便签', '追踪', '日程'];

/** What the tabs of a morning leave in memory, above that of a blank page. */
export const bench: Bench = async () => {
  const app = await startApp({ demo: true });
  // A browser of its own: pages of one origin may share a process.
  const browser = await launchBrowser();
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, locale: 'zh-CN' });
  const devTools = await page.context().newCDPSession(page);
  const system = await browser.newBrowserCDPSession();
  const print = async (name: string) => {
    await page.waitForTimeout(1_500);
    const { heap, elements, process } = await readMemory(devTools, system);
    const figures = [`${heap.toFixed(1)} MB`, `${elements} nodes`, `${process.toFixed(0)} MB process`];
    console.log(`${figures.map(figure => figure.padStart(16)).join('')}  ${name}`);
  };
  await print('a blank page');
  await page.goto(app.url);
  await page.getByRole('button', { name: '同意并继续' }).click();
  for (const tab of tabs) {
    await openTab(page, tab);
    await print(tab);
  }
  for (let month = 0; month < 24; month++) await page.getByRole('button', { name: '下一页' }).click();
  await print('24 months further');
  await browser.close();
  await app.stop();
};

async function openTab(page: Page, name: string): Promise<void> {
  await page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true }).click();
}

async function readMemory(devTools: CDPSession, system: CDPSession) {
  // What the first round lets go may itself hold on to more.
  for (let round = 0; round < 3; round++) await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  const { nodes } = await devTools.send('Memory.getDOMCounters');
  const { processInfo } = await system.send('SystemInfo.getProcessInfo');
  const sizes = await Promise.all(
    processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => ownMemoryOf(id)),
  );
  return { heap: usedSize / 1e6, elements: nodes, process: Math.max(...sizes) };
}

/** Megabytes of a process, without what it shares with others. */
async function ownMemoryOf(id: number): Promise<number> {
  const text = await readFile(`/proc/${id}/smaps_rollup`, 'utf8');
  const pages = [...text.matchAll(/^Private_\w+:\s+(\d+) kB/gm)];
  return pages.reduce((sum, [, size]) => sum + Number(size), 0) / 1e3;
}
