import { FolderDatabases } from '../host/device/folder_databases.ts';
import { SystemClock } from '../src/base/time/clock.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';
import { TodoDatabase } from '../src/todos/store/todo_database.ts';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { type Bench, printMedian } from './harness.ts';
import { usualEvents } from './usual_events.ts';

const todoCount = 5_000;

/** How soon a pressed day shows what is on it, beside the month and below it. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, usualEvents(10_000));
  await new TodoDatabase(new FolderDatabases(app.dataDir)).write(todosAroundToday(), []);
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  for (const [name, width, height] of [
    ['beside a month of bars', 1280, 800],
    ['below a month of dots', 390, 844],
  ] as const) {
    await page.setViewportSize({ width, height });
    await page.waitForTimeout(1_000);
    printMedian(`from a press on a day to its painted items, ${name}`, await page.evaluate(pressDays));
  }
  await page.close();
  await app.stop();
};

function todosAroundToday(): readonly TodoItem[] {
  const firstDay = new SystemClock().today.addDays(-todoCount / 10);
  return Array.from(
    { length: todoCount },
    (_, number) =>
      new TodoItem({ title: `待办 ${number}`, start: firstDay.addDays(number / 5).with({ hour: 9 }) }),
  );
}

/** Each day of the month once, so that nothing is known from before. */
async function pressDays(): Promise<number[]> {
  const shownDay = document.querySelector('section[aria-label="当天日程"]');
  const month = document.querySelector('main td[aria-selected=true]')?.closest('table');
  const cells = month?.querySelectorAll<HTMLElement>('td[aria-selected=false]') ?? [];
  const times: number[] = [];
  for (const cell of cells) {
    const before = shownDay?.textContent;
    const start = performance.now();
    cell.click();
    await new Promise(requestAnimationFrame);
    // A message comes after the frame that shows the day.
    const { port1, port2 } = new MessageChannel();
    await new Promise(resolve => {
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    times.push(performance.now() - start);
    if (shownDay?.textContent === before) throw new Error('The day did not come with the next frame');
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  return times;
}
