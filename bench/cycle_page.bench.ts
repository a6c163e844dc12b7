/*
 * Fills the data folder of a started app with daily notes, restarts it and walks a browser page
 * through nine rounds. A round opens the page of periods, answers for one day, opens the
 * statistics and closes both again, so that the next round begins where this one did. The times
 * gather in three lists, and the first opening is printed apart from the later ones.
 */
import { FolderDatabases } from '../host/device/folder_databases.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { writeDailyNotes } from './daily_notes.ts';
import { type Bench, printMedian } from './harness.ts';
import { timeFromPress } from './painted.ts';

const runs = 9;

/** How soon the page of periods is there, and shows an answer, after ten years of daily notes. */
export const bench: Bench = async () => {
  const app = await startApp();
  await writeDailyNotes(new FolderDatabases(app.dataDir), new SystemClock().today);
  // The notes went into the folder while the app was running; after the restart it starts with
  // them in place.
  await app.restart();
  const page = await openPage({ app });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('同意并继续').click();
  await page.waitForTimeout(3_000);
  const opening: number[] = [];
  const answering: number[] = [];
  const counting: number[] = [];
  for (let run = 0; run < runs; run++) {
    await button('工具箱').click();
    opening.push(await timeFromPress(page, button('生理周期'), '这一天来月经了吗？'));
    await page.waitForTimeout(500);
    // Each run takes another day without an answer.
    await page.getByRole('dialog').locator('[aria-current=date]').first().focus();
    for (let day = 0; day < run; day++) await page.keyboard.press('ArrowLeft');
    answering.push(await timeFromPress(page, page.getByRole('radio', { name: '否' }), '已记录：这一天没来'));
    await page.waitForTimeout(500);
    counting.push(await timeFromPress(page, button('记录与统计'), '周期小档案'));
    await page.waitForTimeout(500);
    // Sought inside its own dialog, because a click in Playwright fails when a name matches
    // several buttons.
    await page.getByRole('dialog', { name: '记录与统计' }).getByRole('button', { name: '关闭' }).click();
    await page.waitForTimeout(500);
    await button('关闭').click();
    await page.waitForTimeout(500);
  }
  // One slow first opening would vanish in a median of nine.
  printMedian('from the first press to the page', opening.slice(0, 1));
  printMedian('from each further one', opening.slice(1));
  printMedian('from an answer to what the page says of it', answering);
  printMedian('from the first press to the statistics', counting.slice(0, 1));
  printMedian('from each further one', counting.slice(1));
  await page.close();
  await app.stop();
};
