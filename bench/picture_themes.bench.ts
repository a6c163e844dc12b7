/*
 * Measures how soon a pressed picture theme is painted behind the pages, and how evenly the months
 * scroll with and without a picture. The scroll without one comes first, as the measure for the
 * second. Between the two, nine themes are pressed in the settings, and the last of them stays for
 * the second scroll.
 */
import type { Page } from 'playwright-core';
import { addEvents } from '../tests/harness/add_events.ts';
import { startApp } from '../tests/harness/app.ts';
import { openPage } from '../tests/harness/browser.ts';
import { measureFrames } from './frames.ts';
import { type Bench, printMedian } from './harness.ts';
import { titleToday, usualEvents } from './usual_events.ts';

/** How soon another picture lies behind the pages, and how evenly the months move over it. */
export const bench: Bench = async () => {
  const app = await startApp();
  await addEvents(app.dataDir, usualEvents(10_000));
  const page = await openPage({ app });
  await page.getByRole('button', { name: '同意并继续' }).click();
  // Today's event must be shown first, or the loading of the events would disturb the frames.
  await page.getByText(titleToday).first().waitFor();
  await measureFrames(page, 'the wheel over 12 months, without a picture', () => turnWheel(page));

  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('button', { name: '外观设置' }).click();
  await page.getByText('图片主题').click();
  const times: number[] = [];
  // No name follows itself, because timeToChange waits for the background to differ from the
  // former one. Names that come back show the time for a picture that was already used.
  for (const name of [
    '云水青',
    '深海蓝',
    '雾霁蓝',
    '暮霞紫',
    '草木晴光',
    '深海蓝',
    '云水青',
    '暮霞紫',
    '深海蓝',
  ]) {
    times.push(await timeToChange(page, name));
  }
  printMedian('from a press on an image theme until it is painted', times);
  await page.keyboard.press('Escape');
  await measureFrames(page, 'the wheel over 12 months, over a picture', () => turnWheel(page));
  await page.close();
  await app.stop();
};

async function turnWheel(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const place = { x: 640, y: 400, gestureSourceType: 'mouse' } as const;
  // The browser makes the gesture itself, so the steps do not depend on messages from here. It
  // covers 8,640 pixels at 4,320 a second, thus two seconds; the negative distance scrolls down.
  await devTools.send('Input.synthesizeScrollGesture', { ...place, yDistance: -12 * 720, speed: 6 * 720 });
}

async function timeToChange(page: Page, name: string): Promise<number> {
  const tile = page.getByText(name, { exact: true }).last();
  await tile.hover();
  // As long as a person takes to press what is under the pointer.
  await page.waitForTimeout(200);
  const change = await page.evaluateHandle(() => {
    const { style } = document.documentElement;
    // Read before the press, so that every later frame can be compared with it.
    const former = style.background;
    const time = new Promise<number>(resolve => {
      const begin = ({ timeStamp }: Event) =>
        requestAnimationFrame(function look() {
          // The style object is live: once the app sets another background, the next frame sees it
          // here.
          if (style.background === former) {
            requestAnimationFrame(look);
            return;
          }
          // A message comes after the frame that shows the picture.
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => resolve(performance.now() - timeStamp);
          port2.postMessage(null);
        });
      addEventListener('pointerup', begin, { once: true, capture: true });
    });
    // Wrapped in an object, so that the handle comes back before the press instead of waiting for
    // it.
    return { time };
  });
  await tile.click();
  const time = await change.evaluate(({ time }) => time);
  await page.waitForTimeout(300);
  return time;
}
