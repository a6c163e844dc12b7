/*
 * Measures the search dialog among 10,000 events and one endless daily series. Five words are
 * timed from their entry to the first highlighted result. Then a text is typed letter by letter
 * while the frames are measured, which shows whether the page stays responsive during the
 * searches.
 */
import type { Page } from 'playwright-core';
import { DateTime } from '../src/base/time/date_time.ts';
import { RecurrenceRule } from '../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFramesHere } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { usualEvents } from './usual_events.ts';

/** A series without an end: over all years it has tens of thousands of days. */
const daily = new CalendarEvent({
  title: '喂鱼',
  start: DateTime.wall(2020, 1, 1, 9),
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
});

/** How soon something is found among 10,000 events, and whether the field answers meanwhile. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, [daily, ...usualEvents(10_000)]);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(3_000);
  await page.keyboard.press('Control+f');
  await page.getByPlaceholder('搜索标题、描述、地点').waitFor();

  const times: number[] = [];
  for (const word of ['客户', '合同', '会议室', '喂鱼', '讨论']) times.push(await timeToResults(page, word));
  printMedian('from a typed word to its first results, of which 220 ms are the pause', times);

  await measureFramesHere(page, 'typing during a search', async () => {
    for (const letter of '客户讨论方案 客户讨论方案') {
      // Thirteen characters come 300 ms apart. That is longer than the pause of 220 ms, so a
      // search can begin between two letters.
      await page.keyboard.insertText(letter);
      await page.waitForTimeout(300);
    }
  });
  await page.close();
  await app.stop();
};

/** Types a word, and gives the time until its results are painted. */
function timeToResults(page: Page, word: string): Promise<number> {
  // The whole wait runs inside the page, so no round trip to the test driver is counted.
  return page.evaluate(async typed => {
    const field = document.querySelector<HTMLInputElement>('[role=dialog] input');
    if (!field) throw new Error('The search is not open');
    // A user interface library may put its own value property on the field, notice the write there
    // and then ignore the event. The setter of the prototype goes around that, so the event counts
    // as typing.
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;
    const start = performance.now();
    setValue?.call(field, typed);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    // The mark must hold this very word, since results of the word before may still be on the
    // screen.
    const isFound = () => document.querySelector('[role=dialog] mark')?.textContent === typed;
    // Looks once per frame; requestAnimationFrame gets the resolve function as its callback.
    while (!isFound()) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, word);
}
