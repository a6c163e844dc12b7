/*
 * Drives the picker state without drawing anything: by typed text, by points on the dial and by
 * arrow keys. Each typed case starts at 08:15, so a part that the text leaves alone shows up as 08
 * or 15.
 */
import { expect, test } from 'vitest';
import { ClockTime } from '../../../base/time/clock_time.ts';
import { ringOf, TimeDialPickerState } from './time_dial_picker.ts';

function openDial(): TimeDialPickerState {
  return new TimeDialPickerState({ initialTime: new ClockTime(8, 15) });
}

// 24 is no hour, so 245 splits after the 2. In 1299 the first 9 already finishes the minute:
// typed, the second 9 replaces it; pasted, it is dropped.
test.each([
  ['930', '09:30'],
  ['0930', '09:30'],
  ['2105', '21:05'],
  ['9:30', '09:30'],
  ['1：05', '01:05'],
  ['21点', '21:15'],
  ['21点30分', '21:30'],
  ['7', '07:15'],
  ['245', '02:45'],
  ['12', '12:15'],
  ['1299', '12:09'],
  ['中午', '08:15'],
])('typing %s gives %s', (keys, expected) => {
  const dial = openDial();
  for (const key of keys) {
    // A finished field is marked, so that the next key replaces what it holds.
    dial.type(dial.part, (dial.typed ?? '') + key);
  }
  expect(String(dial.value)).toBe(expected);

  const pasted = openDial();
  pasted.type('hour', keys);
  expect(String(pasted.value)).toBe(expected);
});

test('every hour and minute is found on the dial where it stands', () => {
  const dial = openDial();
  const found = (part: 'hour' | 'minute', count: number) =>
    Array.from({ length: count }, (_, number) => {
      // The angle runs clockwise from the top, hence sine for x and minus cosine for y. Hours 3
      // and 15 share it and differ only in their ring.
      const angle = (number / (part === 'hour' ? 12 : 60)) * 2 * Math.PI;
      dial.choosePart(part);
      dial.point(ringOf(part, number) * Math.sin(angle), -ringOf(part, number) * Math.cos(angle));
      return dial.number === number;
    });
  expect([...found('hour', 24), ...found('minute', 60)]).not.toContain(false);
});

// Neither part carries into the other: 59 goes to 0 and leaves the hour, then 0 goes back to 23.
test('arrow keys go round', () => {
  const dial = openDial();
  dial.type('minute', '59');
  dial.step('minute', 1);
  dial.type('hour', '0');
  dial.step('hour', -1);
  expect(String(dial.value)).toBe('23:00');
});
