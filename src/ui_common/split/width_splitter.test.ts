/*
 * Drives the splitter's state without a DOM and compares, in exact order, what its owner is told:
 * widths as numbers and `onResizing` as booleans, in one array.
 */
import { expect, test } from 'vitest';
import { WidthSplitterState } from './width_splitter.ts';

/** A splitter whose owner keeps the width, and what it told its owner. */
function splitterOf(width: number) {
  const told: (number | boolean)[] = [];
  const splitter = new WidthSplitterState({
    label: '',
    width,
    minWidth: 200,
    maxWidth: 408,
    defaultWidth: 320,
    // Hands the new width back as a parent would, because the next press or step starts from
    // `props.width`.
    onWidthChange(width) {
      told.push(width);
      splitter.props = { ...splitter.props, width };
    },
    onResizing: active => told.push(active),
  });
  return { splitter, told };
}

test('a drag follows the pointer within the bounds and tells its beginning and end once', () => {
  const { splitter, told } = splitterOf(300);
  splitter.press(500);
  splitter.move(500);
  splitter.move(550);
  splitter.move(900);
  splitter.move(580);
  splitter.release();
  splitter.move(600);
  // From 300, the pointer at 550 gives 350, 900 gives 700 held to 408, and 580 gives 380. The move
  // to 500 changes nothing, so it begins no drag.
  expect(told).toEqual([true, 350, 408, 380, false]);
});

test('a click without movement is no drag, and each step is at once complete', () => {
  const { splitter, told } = splitterOf(210);
  splitter.press(500);
  splitter.release();
  splitter.step(-20);
  splitter.step(-20);
  splitter.restoreDefault();
  // The second step is held at 200 and told all the same.
  expect(told).toEqual([200, false, 200, false, 320, false]);
});
