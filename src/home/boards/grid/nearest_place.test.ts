import { expect, test } from 'vitest';
import type { CardSize } from '../card_size.ts';
import { layoutCardGrid, monthGridMetrics } from './layout_card_grid.ts';
import { nearestPlace, optionsOf } from './nearest_place.ts';

/** The places in the order that the first card takes while it is dragged down and up again. */
function way(sizes: readonly CardSize[], tops: readonly number[]): readonly number[] {
  const cards = sizes.map((size, index) => ({ id: `${index}`, size }));
  const options = optionsOf(cards, '0', order => layoutCardGrid(order, 340, monthGridMetrics));
  let place = 0;
  return tops.map(top => {
    place = nearestPlace(options, place, { left: 170, top });
    return place;
  });
}

test('a card that hovers between two places stays where it is', () => {
  // The middles of the three places lie at 83, 258 and 433.
  const tops = [100, 170, 175, 178, 170, 166, 160, 600, -50];
  expect(way(['medium', 'medium', 'medium'], tops)).toEqual([0, 0, 0, 1, 1, 1, 0, 2, 0]);
});

test('a wide card is led past two narrow ones, not between them', () => {
  expect(way(['medium', 'small', 'small'], [100, 250])).toEqual([0, 2]);
});
