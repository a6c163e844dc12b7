/*
 * Fills a running app with notes and tracker records, restarts it, and takes the two tabs through
 * the same steps. Each tab is opened repeatedly, searched with a word typed letter by letter, and
 * scrolled with the wheel. The opening and scrolling are timed by shared helpers, the search by a
 * recorder that lives in the page.
 */
import type { Page } from 'playwright-core';
import { openWindow } from '../host/testing/open_window.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { Note } from '../src/notes/store/note.ts';
import { noteManagerKey } from '../src/notes/store/note_manager.ts';
import { recordManagerKey } from '../src/trackers/data/record_manager.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFramesHere } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { manyRecords } from './many_records.ts';
import { timeFromPress } from './painted.ts';

const runs = 9;

/** How soon the pages of notes and trackers are there, follow a search, and scroll. */
export const bench: Bench = async () => {
  const app = await startApp();
  await fill(app.url);
  await app.restart();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(3_000);
  for (const [name, tab, shown, typed] of [
    ['3,000 notes', '便签', '便签 2999', '西湖边散步'],
    ['20,000 records of 200 trackers', '追踪', '追踪记录', '追踪 12'],
  ] as const) {
    console.log(`  ${name}`);
    // The first opening is kept apart, since the later ones may profit from work it has done.
    const [first, ...further] = await openTab(page, tab, shown);
    printMedian('from the first press on the tab to its list', [first ?? 0]);
    printMedian('from each further one', further);
    printMedian(
      'from a key in the search to what it finds, the slowest of each word',
      await search(page, typed),
    );
    await measureFramesHere(page, 'the wheel over the list', async () => {
      await page.mouse.move(450, 400);
      // Sixty steps of 200 pixels, about one for each frame, move the wheel by 12,000 pixels.
      for (let step = 0; step < 60; step++) {
        await page.mouse.wheel(0, 200);
        await page.waitForTimeout(16);
      }
    });
  }
  await page.close();
  await app.stop();
};

/**
 * Writes through the services of the app itself, from a window opened in this process instead of
 * the browser.
 */
async function fill(url: string): Promise<void> {
  const device = await openWindow(url);
  const services = await startServices(device);
  const line = '<p>今天我们去西湖边散步，然后讨论了项目计划和家庭预算，下周要准备体检报告</p>';
  // All 3000 notes go into one change; a change for each would make the filling much longer.
  await services.get(noteManagerKey).change(edit => {
    for (let number = 0; number < 3000; number++) {
      edit.createNote(
        new Note({
          title: `便签 ${number}`,
          content: line.repeat(20),
          tag: ['工作', '家庭', ''][number % 3],
        }),
      );
    }
  });
  await services.get(recordManagerKey).createRecords(manyRecords(device.clock.today));
}

async function openTab(page: Page, tab: string, shown: string): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    times.push(await timeFromPress(page, tab, shown));
    await page.waitForTimeout(500);
    // Goes to another tab, so that the next press has to bring the list back.
    await page.getByRole('button', { name: '待办', exact: true }).click();
    await page.waitForTimeout(500);
  }
  // This press is not counted. It leaves the tab open for the search and the scrolling that
  // follow.
  await timeFromPress(page, tab, shown);
  return times;
}

/** Types the word with real keys; what each changes is painted before the next one. */
async function search(page: Page, word: string): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    await page.getByRole('button', { name: '搜索', exact: true }).last().click();
    // The handle keeps the recorder alive in the page until its times are fetched.
    const keys = await page.evaluateHandle(recordKeys);
    for (const letter of word) {
      await page.keyboard.insertText(letter);
      await page.waitForTimeout(150);
    }
    // Keeps only the slowest letter of a word, so the printed median is one of nine such maxima.
    times.push(Math.max(...(await keys.evaluate(recorder => recorder.stop()))));
    // Ends the search, so that the next round begins with an empty one.
    await page.getByRole('button', { name: '取消', exact: true }).click();
    await page.waitForTimeout(400);
  }
  return times;
}

/**
 * Runs in the page and must not refer to anything outside itself. Each input event yields one
 * time, taken after the frame that follows it.
 */
function recordKeys() {
  const times: number[] = [];
  const input = (event: Event) => {
    requestAnimationFrame(() => {
      // A message comes after the frame that shows the change.
      const { port1, port2 } = new MessageChannel();
      // The timestamp of an event and performance.now() share one clock, so the wait before the
      // handlers ran is included.
      port1.onmessage = () => times.push(performance.now() - event.timeStamp);
      port2.postMessage(null);
    });
  };
  // Capturing at the window hears the event before handlers further down can stop it.
  addEventListener('input', input, { capture: true });
  return {
    stop() {
      // The listener is found again only with the same capture setting.
      removeEventListener('input', input, { capture: true });
      return times;
    },
  };
}
