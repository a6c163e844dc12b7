/*
 * Measures the month view with two sets of events, each in a fresh app: one spread over years, one
 * crowded into single days. Presses on the buttons are timed first. Then the months are moved by
 * wheel, finger, button, dragging and jumps while the frames are recorded, and last the growth of
 * memory over a long scroll is taken.
 */
import { setTimeout } from 'node:timers/promises';
import type { CDPSession, Page } from 'playwright-core';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFrames } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { timeFromPress } from './painted.ts';
import { crowdedDays, soughtEvents, titleNextMonth, titleToday, usualEvents } from './usual_events.ts';

/** Height of a month in the window of the bench. */
const monthHeight = 720;
const runs = 15;

/** How soon a month is there, and how evenly the months move. */
export const bench: Bench = async () => {
  for (const [name, events] of [
    ['10,000 events of ten years, every tenth repeating', usualEvents(10_000)],
    ['10,000 events, 50 a day', [...soughtEvents(), ...crowdedDays(50)]],
  ] as const) {
    console.log(`  ${name}`);
    const app = await startApp();
    await addEvents(app.dataDir, events);
    const page = await openPage({ app, hasTouch: true });
    await page.getByRole('button', { name: '同意并继续' }).click();
    await page.getByText(titleToday).first().waitFor();
    await measurePresses(page);
    await measureMotion(page);
    await page.close();
    await app.stop();
  }
};

async function measurePresses(page: Page): Promise<void> {
  const [next, today]: [number[], number[]] = [[], []];
  for (let run = 0; run < runs; run++) {
    next.push(await timeFromPress(page, '下一页', titleNextMonth));
    await page.waitForTimeout(300);
    // Going back to today gives each press on the next-month button the same start.
    today.push(await timeFromPress(page, '回到今天', titleToday));
    await page.waitForTimeout(300);
  }
  printMedian('from a press on the next-month button to the events of its middle', next);
  printMedian('from a press on 今天 to its events', today);
}

async function measureMotion(page: Page): Promise<void> {
  // Asks for full animations, which a preference for reduced motion could otherwise switch off.
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  const devTools = await page.context().newCDPSession(page);
  await measureFrames(page, 'the wheel over 24 months', () => turnWheel(devTools, 24));
  await measureFrames(page, 'a finger over 24 months', () => swipe(devTools, 24));
  await measureFrames(page, 'the next-month button 24 times', async () => {
    for (let press = 0; press < 24; press++) await page.getByRole('button', { name: '下一页' }).click();
  });
  await measureFrames(page, 'an item dragged over the month', () => dragItem(page));
  await measureFrames(page, 'ten years on and back at once', async () => {
    // 120 months of 720 pixels are a jump of 86,400 pixels.
    await page.evaluate(jump, 120 * monthHeight);
    await page.waitForTimeout(300);
    await page.evaluate(jump, -120 * monthHeight);
  });

  const before = await usedMemory(devTools);
  await turnWheel(devTools, -500);
  const after = await usedMemory(devTools);
  console.log(`${(after - before).toFixed(1).padStart(9)} MB             more memory after 500 months`);
}

/**
 * Positive months scroll to later ones, because a negative distance moves the content up. At 6
 * months a second 24 months take 4 seconds; 500 months go at 40 a second and take 12.5.
 */
async function turnWheel(devTools: CDPSession, months: number): Promise<void> {
  await devTools.send('Input.synthesizeScrollGesture', {
    ...{ x: 640, y: 400, gestureSourceType: 'mouse' },
    yDistance: -months * monthHeight,
    speed: monthHeight * (Math.abs(months) > 100 ? 40 : 6),
  });
}

async function swipe(devTools: CDPSession, months: number): Promise<void> {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
  // Each stroke moves the finger from 700 to 300, the last value above 260, which are the 400
  // pixels subtracted here. For 24 months, 17,280 pixels, that makes 44 strokes.
  for (let left = months * monthHeight; left > 0; left -= 400) {
    await touch('touchStart', { x: 640, y: 700 });
    for (let y = 660; y > 260; y -= 40) await touch('touchMove', { x: 640, y });
    // A finger that rests before it lifts throws nothing.
    await setTimeout(100);
    await touch('touchEnd');
  }
}

async function dragItem(page: Page): Promise<void> {
  await page.getByText(titleToday).first().hover();
  await page.mouse.down();
  for (let step = 0; step < 200; step++) {
    // The two sines have different periods, so the pointer sweeps over much of the month, from 350
    // to 850 across and 200 to 600 down.
    await page.mouse.move(600 + 250 * Math.sin(step / 20), 400 + 200 * Math.sin(step / 13));
    await setTimeout(16);
  }
  // Pressed while the button is still down, since releasing first would drop the item on a day.
  await page.keyboard.press('Escape');
  await page.mouse.up();
}

function jump(distance: number): void {
  let list = document.querySelector('[role="grid"]');
  // The grid need not scroll itself: this climbs to the nearest element that does, and without one
  // nothing moves.
  while (list && getComputedStyle(list).overflowY !== 'auto') list = list.parentElement;
  list?.scrollBy({ top: distance, behavior: 'instant' });
}

async function usedMemory(devTools: CDPSession): Promise<number> {
  // Collecting first leaves out garbage, so that the difference of two readings shows what is
  // still held.
  await devTools.send('HeapProfiler.collectGarbage');
  return (await devTools.send('Runtime.getHeapUsage')).usedSize / 1e6;
}
