import type { JsonObject } from '../../../base/text/json_object.ts';
import { type Color, cssColor, opaque } from '../../../ui_common/look/color.ts';

export const fontSizes = [10, 12, 14, 16, 18, 20, 24, 28, 32, 36] as const;
/** The size of text that has no size of its own. It is never stored. */
export const usualFontSize = 14;

export const alignments = ['left', 'center', 'right', 'justify'] as const;
export type Alignment = (typeof alignments)[number];

/** Whether the selection has this look. A line is only one kind of list, so there the value counts. */
export function isAttributeActive(styles: JsonObject, name: string, value: unknown): boolean {
  return name === 'list' ? styles[name] === value : (styles[name] ?? null) !== null;
}

export function currentAlignment({ align }: JsonObject): Alignment {
  return alignments.find(known => known === align) ?? 'left';
}

export function fontSizeLabel({ size }: JsonObject): string {
  const number = typeof size === 'string' ? Number.parseInt(size.replace(/\D/g, ''), 10) : size;
  return String(Number.isInteger(number) ? number : usualFontSize);
}

/** The colour of the selection. Null when there is none that can be read. */
export function readSelectionColour(styles: JsonObject, name: 'color' | 'background'): Color | null {
  const digits = String(styles[name] ?? '').replace('#', '');
  if (!/^(?:[\da-f]{2})?[\da-f]{6}$/i.test(digits)) return null;
  return Number.parseInt(digits.padStart(8, 'f'), 16);
}

export function colourText(color: Color): string {
  return cssColor(opaque(color));
}
