import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parseIcsText } from '../src/exchange/ics/read/read_ics.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFramesHere } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { largeCalendarFile } from './large_calendar_file.ts';

const runs = 5;

/** How long a calendar file of 10 MB takes, and whether the window draws meanwhile. */
export const bench: Bench = async measure => {
  const text = largeCalendarFile();
  await measure('24,000 events of a file, without a window', () => parseIcsText(text), runs);

  const app = await startApp();
  const file = join(app.dataDir, 'plan.ics');
  await writeFile(file, text);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(3_000);
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    await page.getByRole('button', { name: '添加日历' }).click();
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('menuitem', { name: '通过文件导入' }).click();
    const opened = await chooser;
    await page.waitForTimeout(500);
    await measureFramesHere(page, 'while the file is read', async () => {
      const start = performance.now();
      const reader = page.waitForEvent('worker');
      await opened.setFiles(file);
      const worker = await reader;
      await new Promise(resolve => worker.once('close', resolve));
      times.push(performance.now() - start);
    });
    await page.getByRole('dialog', { name: '导入日程', exact: true }).waitFor();
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  printMedian('from the choice of the file to its events', times);
  await page.close();
  await app.stop();
};
