/*
 * Sends links to a running app and measures until their text is painted, with another link before
 * each to leave the view.
 */
import { reachApp } from '../host/web/hand_over.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { type Bench, printMedian } from './harness.ts';
import { whenPainted } from './painted.ts';

const links = [
  ['show/upcoming', '近期事件'],
  ['show/todo', '收集箱'],
  ['message?type=birthday&action=create', '不知道出生年份'],
] as const;

/** How soon a running app shows what a link names. */
export const bench: Bench = async () => {
  const app = await startApp();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(2_000);
  for (const [path, text] of links) {
    const times: number[] = [];
    for (let run = 0; run < 7; run++) {
      await reachApp(app.url, ['cvcal://show/note']);
      // A link that comes again before that would count as told twice.
      await page.waitForTimeout(1_100);
      // Not awaited yet: the page has to be watching before the link is sent.
      const painted = page.evaluate(whenPainted, text);
      const arrival = performance.timeOrigin + performance.now();
      await reachApp(app.url, [`cvcalendar://${path}`]);
      // Both clocks are brought to time since the epoch. A page that began at 1000 and painted 700
      // later, for an arrival at 1600, gives 100 ms.
      times.push((await page.evaluate(() => performance.timeOrigin)) + (await painted) - arrival);
    }
    printMedian(`from the arrival of a link to ${text}`, times);
  }
  await page.close();
  await app.stop();
};
