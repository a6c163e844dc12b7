import type { JsonObject } from '../../../base/text/json_object.ts';
import { type Color, cssColor, opaque } from '../../../ui_common/look/color.ts';

export const fontSizes = [10, 12, 14, 16, 18, 20, 24, 28, 32, 36] as const;
/** Of text without the attribute, which is never written. */
export const usualFontSize = 14;

export const alignments = ['left', 'center', 'right', 'justify'] as const;
export type Alignment = (typeof alignments)[number];

/** A line is one kind of list, while a word can be bold and italic at once. */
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

/** Null when there is none that can be read. */
export function readSelectionColour(styles: JsonObject, name: 'color' | 'background'): Color | null {
  const digits = String(styles[name] ?? '').replace('#', '');
  if (!/^(?:[\da-f]{2})?[\da-f]{6}$/i.test(digits)) return null;
  return Number.parseInt(digits.padStart(8, 'f'), 16);
}

export function colourText(color: Color): string {
  return cssColor(opaque(color));
}
