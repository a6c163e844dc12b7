/** A colour as the stored files hold it: 0xAARRGGBB. */
export type Color = number;

export const black: Color = 0xff000000;
export const white: Color = 0xffffffff;
const ink: Color = 0xff1a1b1e;

type Channels = readonly [alpha: number, red: number, green: number, blue: number];

export function channelsOf(color: Color): Channels {
  return [(color >>> 24) & 255, (color >>> 16) & 255, (color >>> 8) & 255, color & 255];
}

export function colorOf(channels: Channels): Color {
  return channels.reduce(
    (color, channel) => color * 256 + Math.min(255, Math.max(0, Math.round(channel))),
    0,
  );
}

/** The text that style sheets take: "#3b82f6", with the opacity as a fourth pair where it is not full. */
export function cssColor(color: Color): string {
  const digits = color.toString(16).padStart(8, '0');
  return `#${digits.slice(2)}${digits.startsWith('ff') ? '' : digits.slice(0, 2)}`;
}

/** A colour as the ground of a text, which has to be read where a picture lies behind the page, too. */
export function cssTint(color: Color): string {
  return `linear-gradient(${cssColor(color)} 0 0), var(--cv-under-tint)`;
}

export function opaque(color: Color): Color {
  return (color | 0xff000000) >>> 0;
}

export function withOpacity(color: Color, opacity: number): Color {
  const [, red, green, blue] = channelsOf(color);
  return colorOf([opacity * 255, red, green, blue]);
}

/** A colour between `from` (0) and `to` (1), the opacity included. */
export function blend(from: Color, to: Color, fraction: number): Color {
  const [alpha, red, green, blue] = channelsOf(from);
  const [toAlpha, toRed, toGreen, toBlue] = channelsOf(to);
  return colorOf([
    alpha + (toAlpha - alpha) * fraction,
    red + (toRed - red) * fraction,
    green + (toGreen - green) * fraction,
    blue + (toBlue - blue) * fraction,
  ]);
}

export function mixTowardWhite(color: Color, fraction: number): Color {
  return blend(color, white, fraction);
}

/** What the eye sees where `color` lies over the opaque `background`. */
export function layOver(color: Color, background: Color): Color {
  return blend(background, opaque(color), (color >>> 24) / 255);
}

/** How bright a colour is to the eye, from 0 for black to 1 for white. The opacity does not count. */
function relativeLuminance(color: Color): number {
  const [, red, green, blue] = channelsOf(color);
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
}

function linear(channel: number): number {
  const value = channel / 255;
  return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}

/**
 * How well two colours stand out from each other, from 1 for equal ones to 21 for black on white; small text needs 4.5.
 */
export function contrastRatio(a: Color, b: Color): number {
  const luminances = [relativeLuminance(a), relativeLuminance(b)];
  return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05);
}

/** The text colour that goes with a filled area. */
export function contrastOn(color: Color): Color {
  return relativeLuminance(color) > 0.32 ? ink : white;
}
