/*
 * Checks where bars land in the weeks of June 2025, mostly as small pictures. Entries become
 * placed items, `layOutBars` sorts them into rows, and `draw` paints each row as one string per
 * lane. The tests share `grid` and spread their own changes over it. What a picture leaves out,
 * such as `countedDay` or `beginsEarlier`, is read from the bars themselves.
 */
import { expect, test } from 'vitest';
import { epochDayOf } from '../../base/time/date_time.ts';
import { placeEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { type BarGrid, barLaneCount, layOutBars } from './bar_layout.ts';
import { entry } from './fixtures/entries.ts';

/**
 * A Sunday. The rows begin a day later, so day n of June has column n - 2 in the first week: the
 * 4th stands in column 2.
 */
const firstOfJune = epochDayOf(2025, 6, 1);

const text = new PlainTextMeasure();
const grid: BarGrid = {
  firstDay: firstOfJune + 1,
  rowCount: 2,
  days: { first: firstOfJune, last: firstOfJune + 29 },
  laneCount: 3,
  cellWidth: 50,
  isCompact: false,
};

/** The lanes of the weeks from Monday, 2 June: each bar by the first letter of its title, hidden items by their number. */
function draw(
  entries: readonly ViewEntry[],
  laneCount: number,
  changes: Partial<BarGrid> = {},
  first?: ViewEntry,
): string[][] {
  return layOutBars(entries.map(placeEntry), { ...grid, laneCount, ...changes }, text, first).map(
    ({ bars, hidden }) => {
      // Each lane needs an array of its own, since bars are painted by changing it in place.
      const lanes = Array.from({ length: laneCount }, () => Array<string>(7).fill('.'));
      for (const { entry, column, dayCount, lane, laneSpan } of bars) {
        for (const days of lanes.slice(lane, lane + laneSpan)) {
          // The cells must still be empty. Otherwise two bars in one place would paint over each
          // other and the picture could look right.
          expect(days.slice(column, column + dayCount)).toEqual(Array(dayCount).fill('.'));
          days.fill(entry.title.charAt(0), column, column + dayCount);
        }
      }
      // Counts go over the last lane unchecked. In a shared lane they would hide a letter of the
      // bar, so that case is tested without `draw`.
      for (const { column, count } of hidden) lanes.at(-1)?.fill(String(count), column, column + 1);
      return lanes.map(days => days.join(''));
    },
  );
}

const item = (title: string, start: string, end: string | null = null) => entry(start, end, { title });
const fourOfOneDay = ['a', 'b', 'c', 'd'].map((title, index) => item(title, `4 0${index + 6}:00`));
/**
 * In three lanes, `a` and `b` take the two ordinary ones from the 3rd to the 5th, which leaves `c`
 * without a bar until `finish`.
 */
const bothLanesFull = [item('a', '3', '5'), item('b', '3', '5'), item('c', '4', '6')];

// Three lanes give two for bars at first, and the last waits for what is left. With four items two
// are left, so "2" stands there; with three only one is left, and `finish` gives it the lane. In
// the case of `d`, the 5th has two left over, which splits the bar of `c` around the count.
test.each([
  ['counts what does not fit', fourOfOneDay, ['..a....', '..b....', '..2....']],
  ['shows one more where the count would stand', fourOfOneDay.slice(1), ['..b....', '..c....', '..d....']],
  ['for several days too', bothLanesFull, ['.aaa...', '.bbb...', '..ccc..']],
  [
    'but not on a day with others',
    [...bothLanesFull, item('d', '5 10:00')],
    ['.aaa...', '.bbb...', '..c2c..'],
  ],
  [
    'puts above what lasts longer, whatever the order',
    [item('a', '4'), item('b', '4', '5'), item('c', '4', '6')],
    ['..ccc..', '..bb...', '..a....'],
  ],
  [
    'puts a night out where it begins',
    [item('a', '4 21:00', '5 02:00'), item('b', '4 07:15'), item('c', '4')],
    ['..c....', '..b....', '..a....'],
  ],
])('a week %s', (_, entries, lanes) => {
  expect(draw(entries, 3)[0]).toEqual(lanes);
});

// Two lanes are too few for three items, so `c` goes before the routine `b` and the done `a`,
// which are then counted. With three lanes the day is not overfull, standing is 0 for each, and
// the times decide.
test('where not all has room, what comes every day and what is done give way', () => {
  const done = entry('4 06:00', null, { title: 'a', completed: true });
  const items = [
    placeEntry(done),
    { ...placeEntry(item('b', '4 07:00')), isRoutine: true },
    placeEntry(item('c', '4 10:00')),
  ];
  const titles = (laneCount: number) =>
    layOutBars(items, { ...grid, laneCount }, text)[0]?.bars.map(({ entry: { title } }) => title);
  expect([titles(2), titles(3)]).toEqual([['c'], ['a', 'b', 'c']]);
});

test('what is being drawn stands above all others', () => {
  // `x` takes lane 0 before the others are placed, `a` gets lane 1, and the three that remain are
  // counted.
  expect(draw(fourOfOneDay, 3, {}, item('x', '4', '6'))[0]).toEqual(['..xxx..', '..a....', '..3....']);
});

test('a single lane is worth it only where a title can be read', () => {
  // At 18 pixels a lane, a height of 20 gives one and 40 gives two. The width of 52 is below the
  // 60 for a title, which matters only where there is a single lane.
  const cells = [
    { width: 52, height: 20 },
    { width: 100, height: 20 },
    { width: 52, height: 40 },
  ];
  expect(cells.map(cell => barLaneCount(cell, 1))).toEqual([0, 1, 2]);
});

// Even one item left over is counted here, as the lane already has a bar. `b` is left on the 5th,
// column 3; the bar of `a` begins in column 1, so its `countedDay` is 2.
test('the only lane has the first title of each day, and counts the others at its end', () => {
  const entries = [item('a', '3', '5'), item('b', '5'), item('c', '6'), item('d', '6'), item('e', '7')];
  const [row] = layOutBars(entries.map(placeEntry), { ...grid, laneCount: 1, cellWidth: 100 }, text);
  const places = row?.bars.map(({ entry, column, countedDay }) => [entry.title, column, countedDay]);
  expect(places).toEqual([
    ['a', 1, 2],
    ['c', 4, 0],
    ['e', 5, undefined],
  ]);
  expect(row?.hidden).toEqual([
    { column: 3, count: 1 },
    { column: 4, count: 1 },
  ]);
});

// `a` is cut after column 6 and goes on in column 0 of the next row. Items are placed by their
// first day, so it is again ahead of `c`, though `c` has more days in that week.
test('what goes on in the next week stays above what begins there', () => {
  const entries = [item('a', '6', '9'), item('b', '7', '10'), item('c', '9', '11')];
  expect(draw(entries, 4)).toEqual([
    ['....aaa', '.....bb', '.......', '.......'],
    ['a......', 'bb.....', 'ccc....', '.......'],
  ]);
});

test('an item that is added later in a day moves no other bar', () => {
  const [before] = layOutBars(bothLanesFull.map(placeEntry), { ...grid, laneCount: 5 }, text);
  // `d` is put first in the input on purpose: it begins on the same day as `c` but ends sooner, so
  // sorting must still place it after `c`.
  const more = [item('d', '4 10:00'), ...bothLanesFull].map(placeEntry);
  const [after] = layOutBars(more, { ...grid, laneCount: 5 }, text);
  expect(after?.bars).toHaveLength(4);
  expect(after?.bars).toEqual(expect.arrayContaining([...(before?.bars ?? [])]));
});

test('a bar ends with the days that show items, and tells that its item does not', () => {
  const days = { first: firstOfJune + 2, last: firstOfJune + 29 };
  expect(draw([item('a', '1', '4')], 1, { days })[0]).toEqual(['.aa....']);
  // The two flags have different causes: the bar starts at the first day that shows items, the
  // 3rd, and stops at the end of the week, the 8th, a day before its item ends.
  const [row] = layOutBars([placeEntry(item('a', '1', '9'))], { ...grid, days }, text);
  expect(row?.bars).toMatchObject([{ beginsEarlier: true, endsLater: true }]);
});

// With `a` above, three items share four lanes, so one is spare and the lowest, `e`, gets it for
// its time. In the last case `b` lies in lane 1: `c` above it must not grow, while `d` below it
// may.
test.each([
  [
    'its time below the title',
    [item('晨跑', '4 07:00')],
    ['..晨....', '..晨....', '.......', '.......', '.......'],
  ],
  [
    'a long title',
    [item('预约体检并带上报告', '4')],
    ['..预....', '..预....', '..预....', '.......', '.......'],
  ],
  [
    'a line for each, from below',
    [item('ab', '3', '5'), item('c', '4 07:00'), item('d', '4 08:00'), item('e', '4 09:00')],
    ['.aaa...', '..c....', '..d....', '..e....', '..e....'],
  ],
  [
    'nothing above what lasts for days',
    [item('a', '2', '3'), item('b', '3', '5'), item('c', '4 07:00'), item('d', '4 08:00')],
    ['aac....', '.bbb...', '..d....', '..d....', '.......'],
  ],
])('the spare room of a narrow day takes %s', (_, entries, lanes) => {
  expect(draw(entries, 5, { isCompact: true })[0]).toEqual(lanes);
});
