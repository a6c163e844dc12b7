import type { Page } from 'playwright-core';

type Point = readonly [x: number, y: number];

/**
 * Moves a finger evenly and then lifts it: its speed is that of its own clock, however busy the machine is. For a
 * moment after that, the browser takes a tap for one that stops the movement; not where the finger rests first.
 */
export async function swipe(page: Page, from: Point, to: Point, { rests = false } = {}): Promise<void> {
  const client = await page.context().newCDPSession(page);
  let timestamp = Date.now() / 1000;
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: Point) => {
    timestamp += 0.01;
    return client.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: at ? [{ x: at[0], y: at[1] }] : [],
      timestamp,
    });
  };
  await send('touchStart', from);
  for (let step = 1; step <= 10; step++) {
    const along = (start: number, end: number) => start + ((end - start) * step) / 10;
    await send('touchMove', [along(from[0], to[0]), along(from[1], to[1])]);
  }
  if (rests) {
    await page.waitForTimeout(100);
    timestamp += 0.1;
    await send('touchMove', to);
  }
  await send('touchEnd');
  await client.detach();
}
