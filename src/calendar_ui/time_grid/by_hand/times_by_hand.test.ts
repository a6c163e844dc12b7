/*
 * Checks the arithmetic that turns minutes of a day into the times of drawn, pressed, moved and
 * stretched items. Days are numbers in June 2025, and results are compared as short texts, so that
 * crossing midnight shows as a change of day.
 */
import { expect, test } from 'vitest';
import { type DateTime, epochDayOf } from '../../../base/time/date_time.ts';
import { entry } from '../../../month_grid/bars/fixtures/entries.ts';
import type { MovedTimes } from '../../../month_grid/grid/month_page_options.ts';
import { drawnTimes, pressedTimes, stretchedTimes, timesAtHour } from './times_by_hand.ts';

const june = (day: number) => epochDayOf(2025, 6, day);
/**
 * Characters 8 to 15 of an ISO text are the day, the T and the time: 2025-06-10T09:00 becomes "10
 * 09:00".
 */
const text = (time: DateTime | undefined) => time?.toIso().slice(8, 16).replace('T', ' ');
const range = (times: MovedTimes | null) => times && [text(times.start), text(times.end)];

// Minute 547 rounds to 540 and 652 to 645. Minute 1437 would round to 1440, but a start is held at
// 1425, and the hour of a press then runs past midnight.
test.each([
  ['to the nearest quarters', 9 * 60 + 7, 10 * 60 + 52, ['10 09:00', '10 10:45']],
  ['upwards too', 10 * 60 + 52, 9 * 60 + 7, ['10 09:00', '10 10:45']],
  ['an hour where it is hardly more than a press', 600, 610, ['10 10:00', '10 11:00']],
  ['to the very end of the day', 1380, 1500, ['10 23:00', '11 00:00']],
  ['from the last minutes of the day, on that day', 1437, 1437, ['10 23:45', '11 00:45']],
])('draws %s', (_, from, to, expected) => {
  expect(range(drawnTimes(june(10), from, to))).toEqual(expected);
});

// Minute 950 falls back to 930, not to the nearer 960.
test('a press makes an hour of the half hour that it hits', () => {
  expect(range(pressedTimes(june(10), 15 * 60 + 50))).toEqual(['10 15:30', '10 16:30']);
  expect(range(pressedTimes(june(10), 1439))).toEqual(['10 23:30', '11 00:30']);
});

// A moved item that has hours gets only a new start, hence the undefined ends. The night grabbed
// on its second day began 120 minutes before that midnight, so letting go at minute 600 of day 12
// gives 480, which is 08:00.
test.each([
  ['to the nearest quarter', entry('10 09:00', '10 10:00'), 10, 12, 548, ['12 09:15', undefined]],
  ['nowhere', entry('10 09:00', '10 10:00'), 10, 10, 545, null],
  ['no further than the day goes', entry('10 09:00', '10 10:00'), 10, 10, 1500, ['10 23:45', undefined]],
  ['by its second day', entry('10 22:00', '11 02:00'), 11, 12, 600, ['12 08:00', undefined]],
  ['from all day to an hour', entry('10'), 10, 10, 840, ['10 14:00', '10 15:00']],
  ['by the second of its whole days', entry('10', '12'), 11, 20, 600, ['19 10:00', '21 10:00']],
  ['from all day to the last hour', entry('10'), 10, 10, 1425, ['10 23:45', '11 00:45']],
])('an item moves %s', (_, item, grabbed, day, minute, expected) => {
  const times = timesAtHour({ entry: item, day: june(grabbed) }, june(day), minute);
  expect(range(times)).toEqual(expected);
  // Only an item that lasted all day is told that it no longer does.
  expect(times?.allDay).toBe(item.allDay && times ? false : undefined);
});

// For the end, the least is the quarter after 540, which is 555; for the start, the most is the
// quarter before 600, which is 585.
test.each([
  ['end', 10, 300, ['10 09:00', '10 09:15']],
  ['end', 10, 1500, ['10 09:00', '11 00:00']],
  ['start', 10, 1500, ['10 09:45', '10 10:00']],
  ['start', 10, -40, ['10 00:00', '10 10:00']],
] as const)(
  'the %s of an item stays on its day, and keeps a quarter of an hour',
  (edge, day, minute, expected) => {
    expect(range(stretchedTimes(entry('10 09:00', '10 10:00'), june(day), edge, minute))).toEqual(expected);
  },
);

// Here the midnight is the tighter bound: seen from day 11 the night starts at -120, so minute 0
// is allowed.
test('a night is stretched at each of its days, as far as the midnight between them', () => {
  const night = entry('10 22:00', '11 02:00');
  expect(range(stretchedTimes(night, june(11), 'end', -90))).toEqual(['10 22:00', '11 00:00']);
  expect(range(stretchedTimes(night, june(10), 'start', 1500))).toEqual(['11 00:00', '11 02:00']);
});
