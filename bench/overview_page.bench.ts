/*
 * Measures in a real browser how soon the home tab shows its cards and how evenly a card follows
 * the pointer over the others. The data is written first through the app's own services in a
 * window without a page, then the app is restarted, so that the page meets stored data and a fresh
 * host. Openings are timed first, and the last one leaves the tab open for the move.
 */
import type { Page } from 'playwright-core';
import { openWindow } from '../host/testing/open_window.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { eventManagerKey } from '../src/events/store/event_manager.ts';
import { WidgetBoardItem } from '../src/home/boards/board_item.ts';
import { overviewBoardKey } from '../src/home/boards/card_board.ts';
import type { OverviewCardKind } from '../src/home/boards/overview_card_kinds.ts';
import { todoManagerKey } from '../src/todos/changes/todo_manager.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFramesHere } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { manyTodos } from './many_todos.ts';
import { timeFromPress } from './painted.ts';
import { titleToday, usualEvents } from './usual_events.ts';

const runs = 9;
/** Cards beside those of a new user, which makes twelve. */
const furtherKinds: readonly OverviewCardKind[] = [
  ...(['progress', 'motto', 'course', 'records'] as const),
  ...(['almanac', 'festivals', 'worldClock'] as const),
];

/** How soon 我的主页 is there, and how evenly a card moves, with 10,000 events, 5,000 todos and twelve cards. */
export const bench: Bench = async () => {
  const app = await startApp();
  await fill(app.url);
  await app.restart();
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.waitForTimeout(3_000);
  // The first opening is reported alone, so that what happens just once does not blur the median
  // of the other eight.
  const [first, ...further] = await openTab(page);
  printMedian('from the first press on the tab to its cards', [first ?? 0]);
  printMedian('from each further one', further);

  const card = page.getByRole('region', { name: '待办聚焦' });
  await measureFramesHere(page, 'a card is moved over the others', async () => {
    // A card without a box would give 0, 0 as its corner.
    const { x = 0, y = 0 } = (await card.boundingBox()) ?? {};
    await page.mouse.move(x + 200, y + 20);
    await page.mouse.down();
    // The button is held still for 600 ms before the pointer moves, so that the press is a long
    // one.
    await page.waitForTimeout(600);
    for (let step = 0; step < 90; step++) {
      // Each step goes 8 pixels left and 3 down. The last, step 89, is 712 pixels left of the
      // start and 267 below it.
      await page.mouse.move(x + 200 - 8 * step, y + 20 + 3 * step);
      await page.waitForTimeout(16);
    }
    await page.mouse.up();
  });
  await page.close();
  await app.stop();
};

async function fill(url: string): Promise<void> {
  // Made before the window, which lives in Shanghai, where it may be tomorrow already.
  const events = usualEvents(10_000);
  const device = await openWindow(url);
  const services = await startServices(device);
  await services.get(eventManagerKey).addEventList(events);
  await services.get(todoManagerKey).change(edit => {
    for (const todo of manyTodos(device.clock.today)) edit.addTodo(todo);
  });
  const board = services.get(overviewBoardKey);
  for (const kind of furtherKinds) board.add(new WidgetBoardItem(kind, board.kinds[kind].defaultSize));
  // The new cards must be stored before the caller restarts the app, or the page might open
  // without them.
  await board.finishWrites();
}

async function openTab(page: Page): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    times.push(await timeFromPress(page, '我的主页', titleToday));
    await page.waitForTimeout(500);
    await page.getByRole('button', { name: '待办', exact: true }).click();
    await page.waitForTimeout(500);
  }
  await timeFromPress(page, '我的主页', titleToday);
  return times;
}
