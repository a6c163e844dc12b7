import type { Point } from '../picture_reader.ts';
import { type Corners, moved, type Pixels, sidesOf } from './pixels.ts';

/** The change of a colour channel (0 to 255) at which a line begins. A fine grey line on white is a little more. */
const change = 14;
/** Places above and below a text, in parts of its height, where lines go on and letters do not. */
const outside = [-0.25, -0.15, -0.05, 1.05, 1.15, 1.25];
const inside = [0.1, 0.3, 0.5, 0.7, 0.9];

/** Cuts a text where an upright line runs through it: texts in neighbouring cells may be taken for one. */
export function splitAtLines(picture: Pixels, corners: Corners): readonly Corners[] {
  const { start, across, down } = sidesOf(corners);
  const height = down.length;
  const at = (x: number, part: number) =>
    colorAt(picture, moved(moved(start, across.step, x), down.step, part * height));
  const isLine = (x: number) => {
    const beside = Math.max(3, height / 8);
    const differs = (part: number, other: number) => difference(at(x, part), at(x + other, part)) > change;
    return (
      outside.every(part => differs(part, -beside) && differs(part, beside)) &&
      inside.every(part => difference(at(x, part), at(x, -0.15)) < 4 * change)
    );
  };
  const cuts = [0];
  for (let x = height / 2; x < across.length - height / 2; x++) {
    // A line may be some pixels wide.
    if (isLine(x) && x - (cuts.at(-1) ?? 0) > height / 2) cuts.push(x);
  }
  if (cuts.length === 1) return [corners];
  const gap = height / 5;
  return cuts.map((cut, index) => {
    const left = index === 0 ? 0 : cut + gap;
    const right = index === cuts.length - 1 ? across.length : (cuts[index + 1] ?? 0) - gap;
    const [upperLeft, upperRight] = [moved(start, across.step, left), moved(start, across.step, right)];
    return [upperLeft, upperRight, moved(upperRight, down.step, height), moved(upperLeft, down.step, height)];
  });
}

function colorAt({ data, width, height }: Pixels, [x, y]: Point): readonly number[] {
  const column = Math.min(Math.max(Math.floor(x), 0), width - 1);
  const row = Math.min(Math.max(Math.floor(y), 0), height - 1);
  const place = (row * width + column) * 4;
  return [...data.subarray(place, place + 3)];
}

function difference(a: readonly number[], b: readonly number[]): number {
  return Math.max(...a.map((value, channel) => Math.abs(value - (b[channel] ?? 0))));
}
