import { expect, test } from 'vitest';
import { cutLine } from './cut_line.ts';
import { findEdges } from './find_edges.ts';
import type { Corners, Pixels } from './pixels.ts';
import { splitAtLines } from './split_at_lines.ts';

/** White, with dark rectangles: left, top, width, height. */
function draw(width: number, height: number, ...dark: readonly [number, number, number, number][]): Pixels {
  const data = new Uint8Array(width * height * 4).fill(255);
  for (const [left, top, across, down] of dark) {
    for (let y = top; y < top + down; y++) {
      data.fill(60, (y * width + left) * 4, (y * width + left + across) * 4);
    }
  }
  return { data, width, height };
}

const box = (left: number, top: number, width: number, height: number): Corners => [
  [left, top],
  [left + width, top],
  [left + width, top + height],
  [left, top + height],
];

test('a cell ends at its lines, whatever is written between', () => {
  // Two lines of text between fine lines at 100 and 200, and 40 and 160.
  const [upper, lower] = [box(120, 60, 60, 20), box(130, 100, 40, 20)];
  const page = draw(300, 200, [100, 0, 1, 200], [200, 0, 1, 200], [0, 40, 300, 1], [0, 160, 300, 1]);
  const written = draw(300, 200, [120, 62, 58, 16], [132, 102, 36, 16]);
  const picture = {
    ...page,
    data: page.data.map((value, place) => Math.min(value, written.data[place] ?? 0)),
  };
  const edges = findEdges(picture, [upper, lower]).map(([left, above, right, below]) =>
    [left[0], above[1], right[0], below[1]].map(Math.round),
  );
  for (const found of edges) {
    for (const [index, expected] of [100, 40, 200, 160].entries()) {
      expect(Math.abs((found[index] ?? 0) - expected)).toBeLessThanOrEqual(2);
    }
  }
});

test('texts of two cells are cut at the line between them', () => {
  const picture = draw(300, 60, [150, 0, 1, 60], [100, 22, 40, 16], [160, 22, 40, 16]);
  const found = splitAtLines(picture, box(98, 20, 104, 20));
  expect(found.map(([[left], [right]]) => [left, right])).toEqual([
    [98, 146],
    [154, 202],
  ]);
  // Letters have upright lines, too, but those end with the text.
  const letters = draw(300, 60, [150, 21, 2, 18], [160, 22, 40, 16]);
  expect(splitAtLines(letters, box(98, 20, 104, 20))).toHaveLength(1);
});

test('a line of text is turned upright, with some room at its ends', () => {
  // Dark on its left half.
  const picture = draw(100, 100, [20, 0, 10, 100]);
  const line = cutLine(picture, [
    [30, 10],
    [30, 90],
    [10, 90],
    [10, 10],
  ]);
  expect([line.width, line.height]).toEqual([206, 48]);
  const at = (x: number, y: number) => line.data[(y * line.width + x) * 4];
  expect([at(100, 5), at(100, 43)]).toEqual([60, 255]);
});
