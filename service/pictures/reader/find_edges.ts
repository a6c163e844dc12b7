import type { Point } from '../picture_reader.ts';
import { type Corners, moved, type Pixels, sidesOf } from './pixels.ts';

/**
 * The change of a colour channel (0 to 255) at which an edge begins. A fine grey line on white is a little more, noise
 * and shadows are less.
 */
const change = 14;
/** How fast the colour that is taken for the background follows a shadow. */
const memory = 0.1;
/** How far letters may reach out of the place that was found for a text, as a share of its height. */
const tail = 0.1;
/** Places on each side of a text from which an edge is looked for. The distance in the middle counts. */
const places = [0.1, 0.3, 0.5, 0.7, 0.9];

/** Finds where the colour changes next in each direction from each text. Other texts in the way do not count. */
export function findEdges(picture: Pixels, texts: readonly Corners[]) {
  const covered = coverTexts(picture, texts);
  const level = findLevel(texts);
  return texts.map(corners => {
    const { start, across, down } = sidesOf(corners);
    // A single digit does not tell how the picture is turned.
    const [x, y] = across.length < 3 * down.length ? level : across.step;
    const look = (step: Point, from: readonly Point[]): Point => {
      const distances = from
        .map(point => distanceToEdge(picture, covered, point, step))
        .sort((a, b) => a - b);
      return moved(from[2] ?? start, step, distances[2] ?? 0);
    };
    const beside = (distance: number) =>
      places.map(part => moved(moved(start, across.step, distance), down.step, part * down.length));
    const along = (distance: number) =>
      places.map(part => moved(moved(start, across.step, part * across.length), down.step, distance));
    return [
      look([-x, -y], beside(0)),
      look([y, -x], along(-tail * down.length)),
      look([x, y], beside(across.length)),
      look([-y, x], along((1 + tail) * down.length)),
    ] as const;
  });
}

/** The direction of most lines. */
function findLevel(texts: readonly Corners[]): Point {
  const steps = texts
    .map(corners => sidesOf(corners).across)
    .sort((a, b) => b.length - a.length)
    .slice(0, Math.ceil(texts.length / 3))
    .map(({ step }) => step)
    .sort((a, b) => a[1] - b[1]);
  return steps[Math.floor(steps.length / 2)] ?? [1, 0];
}

function coverTexts({ width, height }: Pixels, texts: readonly Corners[]): Uint8Array {
  const covered = new Uint8Array(width * height);
  for (const corners of texts) {
    const { start, across, down } = sidesOf(corners);
    const gap = down.length * tail;
    // Half steps, or a tilted text would have holes.
    for (let y = -gap; y <= down.length + gap; y += 0.5) {
      for (let x = 0; x <= across.length; x += 0.5) {
        const [column, row] = moved(moved(start, across.step, x), down.step, y).map(Math.floor) as [
          number,
          number,
        ];
        if (column >= 0 && row >= 0 && column < width && row < height) covered[row * width + column] = 1;
      }
    }
  }
  return covered;
}

function distanceToEdge(
  { data, width, height }: Pixels,
  covered: Uint8Array,
  from: Point,
  step: Point,
): number {
  let known: number[] | null = null;
  for (let distance = 0; ; distance++) {
    const [column, row] = moved(from, step, distance).map(Math.floor) as [number, number];
    if (column < 0 || row < 0 || column >= width || row >= height) return distance;
    const pixel = row * width + column;
    if (covered[pixel]) continue;
    const color = [0, 1, 2].map(channel => data[pixel * 4 + channel] ?? 0);
    const before: number[] = known ?? color;
    if (color.some((value, channel) => Math.abs(value - (before[channel] ?? 0)) > change)) return distance;
    known = color.map((value, channel) => (before[channel] ?? 0) * (1 - memory) + value * memory);
  }
}
