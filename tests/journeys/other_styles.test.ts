/*
 * Measures a few views of the gallery in other browsers, where styles may work out differently.
 * openGallery starts one app and returns a function that goes from view to view, and each
 * measurement waits until a known text of its view is seen.
 */
import { expect, test } from 'vitest';
import { startApp } from '../harness/journey.ts';
import { openFirefox, openIfThere, openWebKit, type Visitor } from '../harness/other_browsers.ts';

/** Leads to views of the gallery, until a text of them is seen. */
async function openGallery(visitor: Visitor) {
  const app = await startApp();
  return async (view: string, text: string) => {
    const address = new URL(app.url);
    // Replacing only the path keeps the rest of the app's address, and URL encodes the Chinese
    // names of the views.
    address.pathname = `/gallery/${view}`;
    await visitor.open(address.href);
    await visitor.see(text);
  };
}

test.for([
  ['Firefox', openFirefox],
  ['Safari', openWebKit],
] as const)(
  'in %s a poster fills its frame, and a field grows with its text',
  async ([, openBrowser], { skip }) => {
    await using visitor = await openIfThere(openBrowser, skip);
    const open = await openGallery(visitor);
    await open('poster/横版', '节次');
    const share = await visitor.ask(() => {
      const poster = document.querySelector('.poster');
      const frame = poster?.parentElement?.parentElement;
      return (poster?.getBoundingClientRect().width ?? 0) / (frame?.clientWidth ?? 0);
    });
    // Two digits allow a difference of less than 0.005. A missing poster gives 0 / 0, which is NaN
    // and fails too.
    expect(share).toBeCloseTo(1, 2);

    await open('special_day_form/农历生日', '不知道出生年份');
    expect(await visitor.ask(() => document.querySelector('textarea')?.clientHeight)).toBeGreaterThan(50);
  },
);

test('in Firefox the weather has its large head, and its line is as long as its hours', async ({ skip }) => {
  await using visitor = await openIfThere(openFirefox, skip);
  const open = await openGallery(visitor);
  await open('weather/晴', '24小时天气预报');
  const [opacity, hours] = await visitor.ask(() => {
    const strip = document.querySelector('ol:has(polyline)');
    const head = document.querySelector('header:has(h1)');
    // The width of the list divided by that of one hour tells how many hours it spans: 1440 / 60
    // would be 24. Were the list only as wide as the window, the count would be smaller.
    const width = strip?.querySelector('li')?.clientWidth ?? 0;
    return [head && getComputedStyle(head).opacity, Math.round((strip?.clientWidth ?? 0) / width)];
  });
  expect([opacity, hours]).toEqual(['1', 24]);
});
