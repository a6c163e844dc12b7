/*
 * Checks `DayStrip` by its numbers alone: places in days, offsets in pixels. `scrolled` stands in
 * for the browser and repeated `drawNext` calls for idle time.
 */
import { expect, test } from 'vitest';
import { DayStrip } from './day_strip.ts';

/** A week of columns, 100 pixels each, from day 1000 on. */
function openStrip(): DayStrip {
  const strip = new DayStrip(7, 1000);
  strip.layOut(100);
  return strip;
}

test('the same days stay in sight in another width, and when the strip is laid around another day', () => {
  const strip = openStrip();
  strip.scrolled(strip.offset + 250);
  expect(strip.place).toBe(1002.5);
  strip.layOut(37);
  expect(strip.place).toBe(1002.5);

  // 0.7 of the reach is past the half at which `rested` lays the strip around another day.
  const far = strip.offset + 0.7 * strip.reach * 37;
  strip.scrolled(far);
  const { place } = strip;
  const before = strip.jumpCount;
  strip.rested();
  expect(strip.place).toBe(place);
  expect(strip.jumpCount).toBe(before + 1);
  expect(Math.abs(strip.offset - strip.reach * 37)).toBeLessThan(37);
});

test('draws what is in sight at once, then the pages beside it, and forgets what is far away', () => {
  const strip = openStrip();
  expect(strip.drawn).toEqual({ first: 1000, last: 1006 });
  // Fourteen calls add a page of seven days on each side; the rest change nothing.
  for (let days = 0; days < 20; days++) strip.drawNext();
  expect(strip.drawn).toEqual({ first: 993, last: 1013 });

  // 750 pixels lead to 1007.5, so day 1014 is partly seen and drawn at once.
  strip.scrolled(strip.offset + 750);
  expect(strip.drawn).toEqual({ first: 993, last: 1014 });
  for (let days = 0; days < 20; days++) strip.drawNext();
  expect(strip.drawn).toEqual({ first: 1000, last: 1021 });

  strip.jumpTo(5000);
  expect(strip.drawn).toEqual({ first: 5000, last: 5006 });
});

test('a row with ends draws and covers nothing beyond them', () => {
  const strip = new DayStrip(3, 7, { first: 0, last: 9 });
  strip.layOut(100);
  expect([strip.firstDay, strip.lastDay, strip.offset]).toEqual([0, 9, 700]);
  // Three calls reach day 4; nothing follows, as day 9 is the end.
  for (let days = 0; days < 9; days++) strip.drawNext();
  expect(strip.drawn).toEqual({ first: 4, last: 9 });
});
