import { type Corners, moved, type Pixels, sidesOf } from './pixels.ts';

/** The height of the lines that the model reads. */
const lineHeight = 48;
/** Room at both ends of a line, as a share of its height: the last dash would be cut off without it. */
const margin = 0.15;

/** Cuts out one line of text, turned upright. */
export function cutLine(picture: Pixels, corners: Corners): Pixels {
  const { start, across, down } = sidesOf(corners);
  const scale = down.length / lineHeight;
  const width = Math.max(1, Math.round(across.length / scale + 2 * margin * lineHeight));
  const line = { data: new Uint8Array(width * lineHeight * 4).fill(255), width, height: lineHeight };
  // Of a large text, each pixel is the mean of several.
  const samples = Math.ceil(scale);
  for (let row = 0; row < lineHeight; row++) {
    for (let column = 0; column < width; column++) {
      const place = (row * width + column) * 4;
      const sum = [0, 0, 0];
      for (let part = 0; part < samples ** 2; part++) {
        const x = column + ((part % samples) + 0.5) / samples - margin * lineHeight;
        const y = row + (Math.floor(part / samples) + 0.5) / samples;
        addColor(sum, picture, ...moved(moved(start, across.step, x * scale), down.step, y * scale));
      }
      for (const [channel, value] of sum.entries()) line.data[place + channel] = value / samples ** 2;
    }
  }
  return line;
}

/** Adds the colour at a place. Between pixels, colours are mixed. */
function addColor(sum: number[], { data, width, height }: Pixels, x: number, y: number): void {
  const left = Math.min(Math.max(x - 0.5, 0), width - 1.001);
  const top = Math.min(Math.max(y - 0.5, 0), height - 1.001);
  const [column, row] = [Math.floor(left), Math.floor(top)];
  const [right, bottom] = [left - column, top - row];
  const place = (row * width + column) * 4;
  for (let channel = 0; channel < 3; channel++) {
    const at = (offset: number) => data[place + channel + offset] ?? 0;
    const upper = at(0) * (1 - right) + at(4) * right;
    const lower = at(width * 4) * (1 - right) + at(width * 4 + 4) * right;
    sum[channel] = (sum[channel] ?? 0) + upper * (1 - bottom) + lower * bottom;
  }
}
