import { type Color, channelsOf, colorOf } from '../look/color.ts';

/** A colour as a picker asks for it: the hue in degrees, the others in percent. */
export interface Hsv {
  readonly hue: number;
  readonly saturation: number;
  readonly value: number;
}

export function hsvToColor({ hue, saturation, value }: Hsv): Color {
  const channel = (offset: number) => {
    const sector = (offset + hue / 60) % 6;
    const missing = Math.max(0, Math.min(sector, 4 - sector, 1)) * (saturation / 100);
    return 255 * (value / 100) * (1 - missing);
  };
  return colorOf([255, channel(5), channel(3), channel(1)]);
}

/** The parts of a colour. The hue of a grey is 0. */
export function hsvOf(color: Color): Hsv {
  const [, red, green, blue] = channelsOf(color);
  const most = Math.max(red, green, blue);
  const range = most - Math.min(red, green, blue);
  let sector = 0;
  if (range > 0) {
    if (most === red) sector = (green - blue) / range;
    else if (most === green) sector = 2 + (blue - red) / range;
    else sector = 4 + (red - green) / range;
  }
  return {
    hue: ((sector + 6) % 6) * 60,
    saturation: most === 0 ? 0 : (range / most) * 100,
    value: (most / 255) * 100,
  };
}
