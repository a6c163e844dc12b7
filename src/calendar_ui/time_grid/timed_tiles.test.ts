/*
 * Checks how `tilesOfDay` turns entries into tiles and lanes. Entries are built by the `entry`
 * fixture, laid out for a day of June 2025 and written as short texts such as "09:00+60 1/2", so
 * that a whole day can be compared at once. The cases cover midnight, least lengths, overlaps,
 * free room to the right and the limit on lanes.
 */
import { expect, test } from 'vitest';
import { epochDayOf } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { entry } from '../../month_grid/bars/fixtures/entries.ts';
import { isAboveHours, minutesOfLine, type TilePlace, tilesOfDay } from './timed_tiles.ts';

const june = (day: number) => epochDayOf(2025, 6, day);

/** A place as "09:00+60 1/2": from when, how many minutes, in which lane of how many. */
function place({ from, minutes, lane, laneSpan, laneCount }: TilePlace): string {
  // 555 minutes become "09:15".
  const clock = [Math.floor(from / 60), from % 60].map(part => String(part).padStart(2, '0')).join(':');
  // Lanes count from 0 in the layout but from 1 in the text: lane 1 with a span of 2 reads "2-3".
  const lanes = laneSpan > 1 ? `${lane + 1}-${lane + laneSpan}` : lane + 1;
  return `${clock}+${minutes}${laneCount > 1 ? ` ${lanes}/${laneCount}` : ''}`;
}

/**
 * Looks at `tiles` alone. What is hidden for want of lanes does not show up here.
 */
const tilesOn = (day: number, ...entries: readonly ViewEntry[]) =>
  tilesOfDay(entries, june(day)).tiles.map(place);

// Each row holds a label, an item, and the tiles expected on each day of June. An item at 23:55 is
// moved back to 23:45, since a tile of 15 minutes must still end by midnight.
test.each([
  ['ends at midnight', entry('10 09:00', '11'), { 10: ['09:00+900'], 11: [] }],
  ['goes on after midnight', entry('10 22:00', '11 02:00'), { 10: ['22:00+120'], 11: ['00:00+120'], 12: [] }],
  ['is short', entry('10 09:00', '10 09:05'), { 10: ['09:00+15'] }],
  ['lasts no time at all, late in the evening', entry('10 23:55', '10 23:55'), { 10: ['23:45+15'] }],
  ['has no end', { ...entry('10 09:00'), end: null }, { 10: ['09:00+15'] }],
  ['ends earlier than it began, as the clocks go back', entry('10 01:50', '10 01:10'), { 10: ['01:50+15'] }],
  ['lasts all day', entry('10'), { 10: [] }],
  ['lasts for days', entry('10 09:00', '12 09:00'), { 10: [], 11: [], 12: [] }],
])('what %s', (_, item, expected) => {
  // Object keys are strings, so the days are made numbers again before `june` gets them.
  const days = Object.keys(expected).map(Number);
  expect(Object.fromEntries(days.map(day => [day, tilesOn(day, item)]))).toEqual(expected);
});

test('a night stands among the hours, what lasts for a whole day above them', () => {
  // 23 hours still count as a night, a full 24 no longer do.
  const items = [entry('10 22:00', '11 21:00'), entry('10 22:00', '11 22:00'), entry('10')];
  expect(items.map(isAboveHours)).toEqual([false, true, true]);
});

test('what overlaps lies side by side, what follows has the whole width', () => {
  const items = [
    entry('10 09:00', '10 10:00'),
    entry('10 09:30', '10 10:30'),
    entry('10 10:00', '10 11:00'),
    entry('10 11:00', '10 12:00'),
    // Drawn longer than it lasts, this one would cover the next.
    entry('10 12:00', '10 12:05'),
    entry('10 12:10', '10 13:00'),
  ];
  // The third item begins just as the first ends and so takes over its lane, while the second
  // links all three into one group. The tile at 12:00 is stretched to 12:15, past 12:10, and
  // therefore shares the width.
  expect(tilesOn(10, ...items)).toEqual([
    ...['09:00+60 1/2', '09:30+60 2/2', '10:00+60 1/2'],
    ...['11:00+60', '12:00+15 1/2', '12:10+50 2/2'],
  ]);
});

test('what is short has a whole line, however low the hours are', () => {
  const items = [entry('10 09:00', '10 09:10'), entry('10 09:15', '10 09:45')];
  const tilesAt = (hourHeight: number, textScale: number) =>
    tilesOfDay(items, june(10), { leastMinutes: minutesOfLine(hourHeight, textScale) }).tiles.map(place);
  // At scale 1 and 60 pixels an hour, a line of 15 pixels is 15 minutes. Twice the text or half
  // the hour makes it 30, so the first tile reaches 09:30 and overlaps the second.
  expect(tilesAt(60, 1)).toEqual(['09:00+15', '09:15+30']);
  expect(tilesAt(60, 2)).toEqual(['09:00+30 1/2', '09:15+30 2/2']);
  expect(tilesAt(30, 1)).toEqual(tilesAt(60, 2));
});

test('takes the room that nothing else needs at its time', () => {
  const items = [entry('10 09:00', '10 12:00'), entry('10 09:00', '10 10:00'), entry('10 09:30', '10 10:00')];
  // At 11:00 lanes 2 and 3 are both free again. The last item takes the first of them and spreads
  // over the other.
  expect(tilesOn(10, ...items, entry('10 11:00', '10 12:00'))).toEqual([
    ...['09:00+180 1/3', '09:00+60 2/3', '09:30+30 3/3', '11:00+60 2-3/3'],
  ]);
});

test('where too much happens at once, the last lane counts the rest', () => {
  const crowd = Array.from({ length: 6 }, (_, index) => entry(`10 09:${10 + index}`, '10 11:00'));
  const { tiles, hidden } = tilesOfDay([...crowd, entry('10 12:00', '10 13:00')], june(10), { mostLanes: 4 });
  // Six lanes are needed and four allowed, so three items keep a lane and the other three, from
  // 09:13 on, are merged into the fourth. The item at 12:00 overlaps none of them and keeps the
  // whole width.
  expect(tiles.map(place)).toEqual([...['09:10+110 1/4', '09:11+109 2/4', '09:12+108 3/4'], '12:00+60']);
  expect(hidden.map(more => [place(more), more.count])).toEqual([['09:13+107 4/4', 3]]);
});
