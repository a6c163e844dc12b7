/*
 * Drives `SwipeCardDeckState` without a browser: presses, moves and releases carry their own
 * times, while a `ManualClock` runs the motions. Each test advances it by 300 ms, longer than
 * either motion (280 and 220), before it looks at the resting deck.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { SwipeCardDeckState } from './swipe_card_deck.ts';

const cardWidth = 500;

function openDeck(isStill = false) {
  const clock = new ManualClock(0);
  const seen: number[] = [];
  const deck = new SwipeCardDeckState({
    clock,
    startIndex: 0,
    onIndexChange: index => seen.push(index),
    isStill,
  });
  const hide = deck.attach(() => {});
  return { clock, deck, seen, hide };
}

// 0.27 of 500 pixels is 135: over 1000 ms that is 135 pixels a second, too slow to throw, but over
// 100 ms it is 1350, past the limit of 500.
test.each([
  ['goes back from 0.27 of its width', -0.27, 1000, 0],
  ['leaves from 0.29', -0.29, 1000, 1],
  ['comes from the other side', 0.29, 1000, -1],
  ['leaves when it is thrown', -0.27, 100, 1],
])('a card %s', (_, widths, milliseconds, index) => {
  const { clock, deck, seen } = openDeck();
  deck.press(300, 0, cardWidth);
  expect(deck.moveTo(300 + widths * cardWidth, milliseconds)).toBe(true);
  deck.release(milliseconds + 10);
  clock.advance(300);
  expect(deck.index).toBe(index);
  expect(deck.offset).toBe(0);
  expect(seen).toEqual(index === 0 ? [] : [index]);
});

// The finger moves at 2000 pixels a second but lifts 350 ms later, so the speed counts as 0, and
// 0.2 of the width is not far enough.
test('a finger that rests throws nothing, and a tap moves nothing', () => {
  const { clock, deck } = openDeck();
  deck.press(300, 0, cardWidth);
  deck.moveTo(200, 50);
  deck.release(400);
  clock.advance(300);
  expect(deck.index).toBe(0);

  deck.press(300, 1000, cardWidth);
  expect(deck.moveTo(304, 1010)).toBe(false);
  deck.release(1020);
  expect(deck.motion).toBeNull();
});

test('goes one card at a time, at once where less motion is asked for', () => {
  const { clock, deck } = openDeck();
  deck.go(1);
  deck.go(1);
  clock.advance(300);
  expect(deck.index).toBe(1);

  const still = openDeck(true).deck;
  still.go(-1);
  expect(still.index).toBe(-1);
});

test('a card that was leaving when the deck was hidden has left', () => {
  const { clock, deck, seen, hide } = openDeck();
  deck.go(1);
  clock.advance(100);
  hide();
  deck.attach(() => {});
  // Would be ignored if the first motion still lasted.
  deck.go(1);
  clock.advance(300);
  expect(seen).toEqual([1, 2]);
});
