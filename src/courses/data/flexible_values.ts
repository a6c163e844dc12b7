import { parseInteger, textForm } from '../../base/text/stored_values.ts';

// Timetables come from several versions of the app, which wrote numbers and truth values in their own ways.

export function readFlexibleText(value: unknown, fallback = ''): string {
  return textForm(value) ?? fallback;
}

export function readFlexibleInt(value: unknown, fallback = 0): number {
  return parseInteger(value) ?? fallback;
}

export function readFlexibleBool(value: unknown, fallback = false): boolean {
  if (typeof value === 'boolean') return value;
  if (typeof value === 'number') return value !== 0;
  return typeof value === 'string' ? value === '1' || value.toLowerCase() === 'true' : fallback;
}
