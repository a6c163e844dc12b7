import type { TextMeasure } from '../text_measure/text_measure.ts';

/** What stands in a segment, as far as its width goes. */
export interface SegmentContent {
  readonly label: string;
  readonly icon?: unknown;
  /** A small sign after the label. */
  readonly trailingIcon?: unknown;
}

export interface SegmentSize {
  readonly fontSize: number;
  /** The room on each side of what stands in the segment. */
  readonly padding: number;
  readonly minWidth: number;
}

/** Pixels around the segments, on each side. */
export const trackPadding = 2;

/**
 * How wide a segment wants to be. It is measured as if chosen, which makes the label bold, so that choosing moves
 * nothing.
 */
export function measureSegmentWidth(
  { label, icon, trailingIcon }: SegmentContent,
  { fontSize, padding, minWidth }: SegmentSize,
  text: TextMeasure,
): number {
  const iconWidth = icon ? (fontSize + 2) * text.textScale : 0;
  const gap = icon && label ? 4 : 0;
  const trailingWidth = trailingIcon ? Math.ceil((0.65 * fontSize + 2) * text.textScale) : 0;
  const content = iconWidth + gap + text.width(label, fontSize, 600) + trailingWidth;
  return Math.max(minWidth, 2 * padding + content);
}

/** Shares out less room than the segments want. Wider ones give more, but none goes below `floor` while it can. */
export function distributeSegmentWidths(
  widths: readonly number[],
  available: number,
  floor: number,
): readonly number[] {
  if (available <= 0) return widths.map(() => 0);
  if (available >= sumOf(widths)) return widths;
  const base = Math.min(floor, available / widths.length);
  const rest = available - base * widths.length;
  const excesses = widths.map(width => Math.max(0, width - base));
  const excess = sumOf(excesses);
  return excesses.map(own => base + (excess > 0 ? (rest * own) / excess : rest / widths.length));
}

/** How much smaller the letters must be for the labels to fit into the widths. */
export function labelScale(
  segments: readonly SegmentContent[],
  widths: readonly number[],
  fontSize: number,
  text: TextMeasure,
): number {
  const tight = { fontSize, padding: 2, minWidth: 0 };
  const scales = segments.map(
    (segment, index) => (widths[index] ?? 0) / measureSegmentWidth(segment, tight, text),
  );
  // Smaller letters would be harder to read than a label that is cut.
  const smallest = Math.min(1, 11 / (fontSize * text.textScale));
  return Math.max(smallest, Math.min(1, ...scales));
}

export function sumOf(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0);
}

/** Where the mark lies, as shares of the whole. Between two segments it takes on the width of both in turn. */
export function markPlace(
  widths: readonly number[],
  position: number,
): { readonly start: number; readonly width: number } {
  // On a hidden page nothing has a width.
  const whole = sumOf(widths) || 1;
  const index = Math.floor(position);
  const part = position - index;
  const width = widths[index] ?? 0;
  const next = widths[index + 1] ?? width;
  return {
    start: (sumOf(widths.slice(0, index)) + width * part) / whole,
    width: (width + (next - width) * part) / whole,
  };
}
