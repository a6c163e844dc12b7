import type { PictureWord, Point } from '../picture_reader.ts';

export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Words where they would be if the picture had been taken straight. */
export interface FlatWord {
  readonly text: string;
  readonly area: Area;
  /** The cell around the word, as far as the colour stays the same. */
  readonly cell: Area;
  /** Both areas as the text is read, also where rows and columns have changed places. */
  readonly upright: { readonly area: Area; readonly cell: Area };
}

export function flatten(words: readonly PictureWord[]): readonly FlatWord[] {
  const tilt = findTilt(words);
  const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
  const straighten = ([x, y]: Point): Point => [x * cos + y * sin, y * cos - x * sin];
  return words.map(({ words: text, corners, edges }) => {
    const [xs, ys] = [0, 1].map(axis => corners.map(corner => straighten(corner)[axis] ?? 0)) as [
      number[],
      number[],
    ];
    const [left, above, right, below] = edges.map(straighten) as [Point, Point, Point, Point];
    const middle = (a = 0, b = 0) => (a + b) / 2;
    const upright = {
      area: {
        left: middle(xs[0], xs[3]),
        top: middle(ys[0], ys[1]),
        right: middle(xs[1], xs[2]),
        bottom: middle(ys[2], ys[3]),
      },
      cell: { left: left[0], top: above[1], right: right[0], bottom: below[1] },
    };
    return { text, ...upright, upright };
  });
}

/** How far the picture is tilted, in radians. Long words tell it best. */
function findTilt(words: readonly PictureWord[]): number {
  const tilts = words
    .map(({ corners: [start, end] }) => ({
      tilt: Math.atan2(end[1] - start[1], end[0] - start[0]),
      length: Math.hypot(end[1] - start[1], end[0] - start[0]),
    }))
    .sort((a, b) => a.tilt - b.tilt);
  const half = tilts.reduce((sum, { length }) => sum + length, 0) / 2;
  let passed = 0;
  for (const { tilt, length } of tilts) {
    passed += length;
    if (passed >= half) return tilt;
  }
  return 0;
}

export function middleOf({ left, top, right, bottom }: Area): Point {
  return [(left + right) / 2, (top + bottom) / 2];
}

export function holds({ left, top, right, bottom }: Area, [x, y]: Point): boolean {
  return left < x && x < right && top < y && y < bottom;
}

/** For a table whose days stand one below the other: rows and columns change places. */
export function turn(word: FlatWord): FlatWord {
  return { ...word, area: turnArea(word.area), cell: turnArea(word.cell) };
}

function turnArea({ left, top, right, bottom }: Area): Area {
  return { left: top, top: left, right: bottom, bottom: right };
}
