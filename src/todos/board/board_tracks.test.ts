/*
 * Checks how many tracks fit a given width and how cards are spread over them.
 */
import { expect, test } from 'vitest';
import { placeInTracks, trackCount } from './board_tracks.ts';

test.each([
  [1000, 5, 'lane', 3],
  [1000, 5, 'overview', 2],
  [1600, 5, 'lane', 5],
  [1600, 3, 'lane', 3],
  [200, 3, 'lane', 1],
] as const)('%i px for %i columns, %s: %i side by side', (width, columnCount, layout, expected) => {
  expect(trackCount({ width, columnCount, layout, isPhone: false })).toBe(expected);
});

test('a card goes where there is the most room', () => {
  const tracks = [
    [0, 2, 3],
    [1, 4],
  ];
  // The card of 150 brings the first track to 350, so the last card goes to the second, which
  // stands at 300.
  expect(placeInTracks([100, 300, 100, 150, 50], 2)).toEqual(tracks);
});
