import { expect, test } from 'vitest';
import { epochDayOf } from '../../base/time/date_time.ts';
import { daysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { entry } from '../bars/fixtures/entries.ts';
import type { MonthLayout, MonthPageDays } from '../grid/month_layout.ts';
import { drawDays, rangePreviewItem } from './drawn_days.ts';
import { dropOnDay } from './grabbed_item.ts';
import { handPreview } from './hand_preview.ts';
import { MonthHands } from './month_hands.ts';
import { stretchItem } from './stretched_item.ts';

const june = (day: number) => entry(String(day)).start;
const firstOfJune = epochDayOf(2025, 6, 1);
/**
 * Counts days from 1 June as 1. Nothing gives null, so that a cleared mark can be compared too.
 */
const spanOf = (item: ViewEntry | null | undefined) => {
  if (!item) return null;
  const { first, last } = daysOfSpan(item);
  return `${first - firstOfJune + 1} to ${last - firstOfJune + 1}`;
};

/** Draws from the 12th over some days; the pointer is there where a day has its number. */
function draw(pointer: 'mouse' | 'finger', days: readonly number[]) {
  const hands = new MonthHands();
  const told: string[] = [];
  // Replaced once `onDrawn` runs, which is after `draw` has returned. The wrapper returned below
  // therefore looks it up when called; handing out the variable itself would pass on this empty
  // function.
  let stored = () => {};
  const gesture = drawDays(hands, {
    from: june(12),
    isMouse: pointer === 'mouse',
    dayAt: ({ left }) => june(left),
    onDrawn(first, last) {
      told.push(`${first.day} to ${last.day}`);
      return new Promise<void>(resolve => {
        stored = resolve;
      });
    },
    onHeld: day => told.push(`held ${day.day}`),
  });
  gesture.begin();
  for (const left of days) gesture.move({ left, top: 0 });
  return { hands, gesture, told, stored: () => stored() };
}

test('days are drawn in both directions, and stay marked until their event is there', async () => {
  const { hands, gesture, told, stored } = draw('finger', [14, 9]);
  gesture.end();
  // The promise of `onDrawn` is still pending here, so the mark must remain.
  expect([spanOf(hands.drawn.value), told]).toEqual(['9 to 12', ['9 to 12']]);
  stored();
  // The mark goes in a `finally`, which runs after the current code, hence the polling.
  await expect.poll(() => hands.drawn.value).toBe(null);

  // Back on its first day, a mouse still draws that one day, where a finger would hold it.
  const back = draw('mouse', [14, 12]);
  back.gesture.end();
  const held = draw('finger', []);
  held.gesture.end();
  const stopped = draw('mouse', [20]);
  stopped.gesture.cancel();
  expect([back.told, held.told, stopped.told]).toEqual([['12 to 12'], ['held 12'], []]);
  // `back` is left out: its promise never resolves, so its days stay marked.
  expect([held.hands.drawn.value, stopped.hands.drawn.value]).toEqual([null, null]);
});

test.each([
  ['end', 20, '10 to 20'],
  ['end', 3, '10 to 10'],
  ['start', 4, '4 to 13'],
  ['start', 30, '13 to 13'],
] as const)('the %s of a bar goes to the %i, but not past the other one', async (edge, day, span) => {
  const hands = new MonthHands();
  const stored: string[] = [];
  const trip = entry('10', '13');
  const gesture = stretchItem(hands, {
    ...{ entry: trip, edge },
    show(entry) {
      hands.stretched.value = entry && { entry, top: 30 };
    },
    dayAt: () => june(day).epochDay,
    fade: () => () => {},
    onStretched: async times => stored.push(spanOf({ ...trip, ...times }) ?? ''),
  });
  gesture.begin();
  gesture.move({ left: 0, top: 0 });
  expect(spanOf(hands.stretched.value?.entry)).toBe(span);
  gesture.end();
  // Can be checked at once, since an async function runs synchronously up to its first await.
  expect(stored).toEqual([span]);
  await expect.poll(() => hands.stretched.value).toBe(null);
});

test('a dragged item moves by the days between where it was taken and where it is let go', () => {
  const item = { entry: entry('10 09:30', '12 11:00'), day: june(11) };
  const shown: unknown[] = [];
  const target = {
    onItemMoved: async (_: ViewEntry, { start }: { start: { toIso(): string } }) => shown.push(start.toIso()),
    // Records the days only when the returned function is called, which is why `show` is called
    // twice over below.
    show: (days: unknown) => () => shown.push(days),
  };
  expect(dropOnDay(item, june(11), target)).toBe(null);
  const drop = dropOnDay(item, june(20), target);
  drop?.show?.()();
  drop?.run();
  // From the 11th to the 20th are 9 days, so 10 to 12 June becomes 19 to 21 June, and the start
  // keeps its 09:30.
  expect(shown).toEqual([
    { first: firstOfJune + 18, last: firstOfJune + 20 },
    june(19).with({ hour: 9, minute: 30 }).toIso(),
  ]);
});

const month = { first: firstOfJune, last: firstOfJune + 29 };
/**
 * Six weeks from 26 May to 6 July, of which only the days of June have items.
 */
const days: MonthPageDays = {
  ...{ firstCell: firstOfJune - 6, rowCount: 6, month, withItems: month },
  shown: { first: firstOfJune - 6, last: firstOfJune + 35 },
};

// A bar of 18 below a head of 30 needs rows of at least 49. Rows of 100 put it at 31, just below
// the head; rows of 40 put it at their lower edge, 40 - 18 = 22.
test.each([
  { name: 'among the bars', from: 3, to: 5, laneCount: 3, expected: 'first bar' },
  { name: 'over dots', from: 3, to: 5, laneCount: 0, expected: 'over at 31' },
  {
    name: 'over the bars where it reaches other months',
    from: 28,
    to: 33,
    laneCount: 3,
    expected: 'over at 31',
  },
  { name: 'low in low rows', from: 3, to: 5, laneCount: 0, rowHeight: 40, expected: 'over at 22' },
  { name: 'not on pages that it does not touch', from: 70, to: 72, laneCount: 3, expected: 'nothing' },
])('what is drawn shows $name', ({ from, to, laneCount, rowHeight = 100, expected }) => {
  const hands = new MonthHands();
  // Adds days to the 1st because `from` and `to` may run past the 30th: 33 is 3 July.
  hands.drawn.value = rangePreviewItem(june(1).addDays(from - 1), june(1).addDays(to - 1));
  const layout = { laneCount, rowHeight, headHeight: 30, cellWidth: 100, isCompact: false } as MonthLayout;
  const { firstBar, over } = handPreview(hands, { days, layout });
  expect(firstBar ? 'first bar' : over ? `over at ${over.top}` : 'nothing').toBe(expected);
});
