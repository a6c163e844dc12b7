import { expect, test } from 'vitest';
import type { CardSize } from '../card_size.ts';
import {
  type CardGridLayout,
  layoutCardGrid,
  layoutCardRows,
  monthGridMetrics,
  overviewGridMetrics,
} from './layout_card_grid.ts';

const sizes: Readonly<Record<string, CardSize>> = { S: 'small', M: 'medium', L: 'large', X: 'extraLarge' };
/** Cards of these sizes, with the ids S0, M1 ... */
const cardsOf = (letters: string) =>
  [...letters].map((letter, index) => ({ id: letter + index, size: sizes[letter] ?? 'small' }));

function boxesOf({ places, height }: CardGridLayout): readonly string[] {
  const boxes = [...places].map(([id, box]) => {
    const [left = 0, top = 0, width = 0, height = 0] = [box.left, box.top, box.width, box.height].map(
      Math.round,
    );
    return `${id} ${left},${top} ${width}×${height}`;
  });
  return [...boxes, `${Math.round(height)}`];
}

test.each([
  {
    name: 'a phone',
    ...{ cards: 'SMLX', width: 342, metrics: overviewGridMetrics },
    expected: ['S0 0,0 163×163', 'M1 0,179 342×163', 'L2 0,358 342×342', 'X3 0,716 342×700', '1416'],
  },
  {
    name: 'later cards fill the gaps',
    ...{ cards: 'SMS', width: 342, metrics: overviewGridMetrics },
    expected: ['S0 0,0 163×163', 'M1 0,179 342×163', 'S2 179,0 163×163', '342'],
  },
  {
    name: 'a window, where small cards are square',
    ...{ cards: 'SSLM', width: 1000, metrics: overviewGridMetrics },
    expected: ['S0 0,0 196×196', 'S1 254,0 196×196', 'L2 508,0 492×408', 'M3 0,212 492×196', '408'],
  },
  {
    name: 'no width yet',
    ...{ cards: 'S', width: 0, metrics: overviewGridMetrics },
    expected: ['S0 0,0 0×0', '0'],
  },
  {
    name: 'beside the month the order stays',
    ...{ cards: 'SMS', width: 336, metrics: monthGridMetrics },
    expected: ['S0 0,0 163×163', 'M1 0,173 336×163', 'S2 0,346 163×163', '509'],
  },
  {
    name: 'a small card takes two narrow columns',
    ...{ cards: 'SS', width: 200, metrics: monthGridMetrics },
    expected: ['S0 0,0 200×112', 'S1 0,122 200×112', '234'],
  },
])('$name', ({ cards, width, metrics, expected }) => {
  expect(boxesOf(layoutCardGrid(cardsOf(cards), width, metrics))).toEqual(expected);
});

test('no card lies under a fold', () => {
  const fold = { left: 400, right: 450 };
  expect(boxesOf(layoutCardGrid(cardsOf('SMMX'), 1000, overviewGridMetrics, fold))).toEqual([
    ...['S0 0,0 192×192', 'M1 450,0 550×192', 'M2 0,208 400×192', 'X3 450,208 550×816', '1024'],
  ]);
});

test('cards of any height lie right below one another', () => {
  const heights = new Map([
    ['S0', 100],
    ['S1', 130],
    ['L2', 90],
    ['M3', 60],
  ]);
  const boxes = (width: number) => boxesOf(layoutCardRows(cardsOf('SSLM'), width, monthGridMetrics, heights));
  expect(boxes(342)).toEqual([
    ...['S0 0,0 166×100', 'S1 176,0 166×130', 'L2 0,140 342×90', 'M3 0,240 342×60', '300'],
  ]);
  expect(boxes(690)).toEqual([
    ...['S0 0,0 165×100', 'S1 175,0 165×130', 'L2 350,0 340×90', 'M3 0,140 340×60', '200'],
  ]);
});
