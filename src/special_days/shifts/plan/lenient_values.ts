import { parseInteger } from '../../../base/text/stored_values.ts';

// Reads numbers and truth values of stored plans, which several versions of the app have written in their own ways.

export function toLenientInt(value: unknown, fallback = 0): number {
  if (typeof value === 'boolean') return Number(value);
  if (typeof value === 'number') return Number.isFinite(value) ? Math.trunc(value) : fallback;
  return parseInteger(value) ?? fallback;
}

export function toLenientBool(value: unknown): boolean {
  return value === true || value === 1 || (typeof value === 'string' && /^(1|true)$/i.test(value));
}
