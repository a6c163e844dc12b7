/*
 * Measures two delays in a note of 50,000 characters: from a press on it to its text, and from a
 * key in it to the painted change. The note is written straight into the app's data folder before
 * a page is opened, so the page finds it there. The page then opens and closes the note six times
 * and deletes ten characters each time. Both times are taken inside the page, from the time stamp
 * of the input event to a message sent from a frame, so the test driver's own delay stays out.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { AppFolders } from '../host/device/app_folders.ts';
import { FolderDatabases } from '../host/device/folder_databases.ts';
import { noEffects } from '../src/app_state/effects.ts';
import { noUsageEvents } from '../src/app_state/usage_events.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { Note } from '../src/notes/store/note.ts';
import { NoteManager } from '../src/notes/store/note_manager.ts';
import { DayChanges } from '../src/storage/day_changes.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { type Bench, printMedian } from './harness.ts';
import { timeFromPress } from './painted.ts';

const sentence = '今天的会议讨论了下一季度的安排，大家都同意先把最重要的事情做完，其余的以后再说。';

/** How soon a note of 50,000 characters is there, and how soon each key is seen in it. */
export const bench: Bench = async () => {
  const app = await startApp();
  // The sentence has 40 characters, so 50,000 / 40 gives 1,250 paragraphs.
  const lines = Array.from({ length: Math.ceil(50_000 / sentence.length) }, () => sentence);
  await addNote(app.dataDir, `<p>长文</p><p>第二行</p>${lines.map(line => `<p>${line}</p>`).join('')}`);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '便签', exact: true }).click();

  const openings: number[] = [];
  const keys: number[] = [];
  for (let run = 0; run < 6; run++) {
    // The wait is for the second paragraph, since the first has the same words as the title that
    // is pressed. Six runs leave five openings for the median.
    const time = await timeFromPress(page, '长文', '第二行');
    // The first opening also fetches the editor.
    if (run > 0) openings.push(time);
    await page.locator('[contenteditable=true]').click();
    // With the caret at the end, the Backspaces take away the last characters, at most 60 of the
    // 50,000 over all runs.
    await page.keyboard.press('Control+End');
    for (let key = 0; key < 10; key++) {
      // The listener has to be in the page before the key is pressed, or the event would be
      // missed.
      const painted = await page.evaluateHandle(nextKeyPainted);
      await page.keyboard.press('Backspace');
      keys.push(await painted.evaluate(({ time }) => time));
    }
    await page.getByRole('button', { name: '关闭', exact: true }).click();
    // Keeps the closing out of the time of the next opening.
    await page.waitForTimeout(500);
  }
  printMedian('from a press on a note of 50,000 characters to its text', openings);
  printMedian('from a key in it to the painted change', keys);
  await page.close();
  await app.stop();
};

async function addNote(dataDir: string, content: string): Promise<void> {
  await mkdir(join(dataDir, 'files'), { recursive: true });
  const databases = new FolderDatabases(dataDir);
  const clock = new SystemClock();
  const notes = new NoteManager({
    device: { databases, files: await AppFolders.open(join(dataDir, 'files')), clock, isDemo: false },
    settings: { noteSortMode: 'updatedAt' },
    days: new DayChanges(clock),
    effects: noEffects,
    usage: noUsageEvents,
  });
  // The manager loads what is stored before it is given a new note.
  await notes.load();
  await notes.createNote(new Note({ title: '长文', content, colorValue: 0 }), { sync: false });
  databases.closeAll();
}

function nextKeyPainted(): { readonly time: Promise<number> } {
  const time = new Promise<number>(resolve => {
    const begin = ({ timeStamp }: Event) =>
      requestAnimationFrame(() => {
        // A message comes after the frame that shows the change.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - timeStamp);
        port2.postMessage(null);
      });
    // Capturing at the window comes before the handlers of the editor, and a listener that runs
    // once leaves nothing behind for the next key.
    addEventListener('keydown', begin, { once: true, capture: true });
  });
  // The promise is wrapped in an object, because evaluateHandle would wait for a bare one, and the
  // key that settles it is pressed only afterwards.
  return { time };
}
