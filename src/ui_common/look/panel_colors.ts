import { blend, type Color, layOver, withOpacity } from './color.ts';
import { contrastingColor } from './contrast.ts';
import type { AppPalette } from './palette.ts';

// Wide pages with two columns, such as the settings: a side column, a page, and cards on the page.

export function panelSideColor(palette: AppPalette): Color {
  return palette.brightness === 'light'
    ? palette.background
    : layOver(withOpacity(palette.surface, 0.26), palette.background);
}

export function panelPageColor(palette: AppPalette): Color {
  return palette.brightness === 'light' ? palette.surface : panelSideColor(palette);
}

export function panelCardColor(palette: AppPalette, base = palette.surface): Color {
  const card = contrastingColor(palette);
  return palette.brightness === 'light' ? card : blend(base, card, 0.32);
}

export function panelCardColorOnPage(palette: AppPalette): Color {
  return panelCardColor(palette, panelPageColor(palette));
}
