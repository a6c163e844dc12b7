import { black, blend, type Color, contrastRatio, layOver, opaque, white } from './color.ts';
import type { AppPalette } from './palette.ts';

const smallTextRatio = 4.5;
/**
 * A little more than small text needs, since a blended colour also lies on backgrounds near the one it was made for.
 */
const blendedTextRatio = 4.8;

/** A background for cards that stands out from `base` just enough, by leaning toward the text colour. */
export function contrastingColor(palette: AppPalette, minimumRatio = 1.12, base = palette.surface): Color {
  const background = layOver(base, white);
  const card = layOver(palette.surfaceAlt, background);
  for (let percent = 0; percent < 24; percent++) {
    const color = blend(card, palette.onSurface, percent / 100);
    if (contrastRatio(color, background) >= minimumRatio) return opaque(color);
  }
  return opaque(blend(card, palette.onSurface, 0.24));
}

/** The colour, drawn toward the text colour until it can be read on the background. */
export function blendUntilContrast(palette: AppPalette, color: Color, background: Color): Color {
  for (let step = 0; step <= 20; step++) {
    const candidate = blend(color, palette.onSurface, step / 20);
    if (contrastRatio(candidate, background) >= blendedTextRatio) return candidate;
  }
  return palette.onSurface;
}

/** The colour, just as much darker or lighter as it takes to tell small text in it from `other`, or `other` in it. */
export function shadeUntilContrast(color: Color, other: Color): Color {
  const end = contrastRatio(other, black) > contrastRatio(other, white) ? black : white;
  let shade = color;
  for (let percent = 1; contrastRatio(shade, other) < smallTextRatio; percent++) {
    shade = blend(color, end, percent / 100);
  }
  return shade;
}
