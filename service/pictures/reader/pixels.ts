import type { Point } from '../picture_reader.ts';

/** Red, green, blue and opacity of each pixel, row by row. */
export interface Pixels {
  readonly data: Uint8Array;
  readonly width: number;
  readonly height: number;
}

export type Corners = readonly [Point, Point, Point, Point];

/** The sides that begin at the upper left corner: how long they are, and a step of one pixel along each. */
export function sidesOf([start, right, , below]: Corners) {
  const sideTo = ([x, y]: Point) => {
    const length = Math.max(1, Math.hypot(x - start[0], y - start[1]));
    return { length, step: [(x - start[0]) / length, (y - start[1]) / length] as const };
  };
  return { start, across: sideTo(right), down: sideTo(below) };
}

/** The point so many pixels further in a direction. */
export function moved([x, y]: Point, [stepX, stepY]: Point, distance: number): Point {
  return [x + stepX * distance, y + stepY * distance];
}
