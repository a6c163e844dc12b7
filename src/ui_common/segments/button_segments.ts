import type { TextMeasure } from '../text_measure/text_measure.ts';
import {
  distributeSegmentWidths,
  labelScale,
  measureSegmentWidth,
  type SegmentContent,
  sumOf,
  trackPadding,
} from './segment_widths.ts';

/** What decides how wide a `SegmentedButtonGroup` is. */
export interface ButtonSegments {
  readonly options: readonly SegmentContent[];
  readonly fontSize?: number;
  /** The room on each side within a segment, in pixels. */
  readonly segmentPadding?: number;
  readonly minSegmentWidth?: number;
  /** Whether every segment is as wide as the widest. */
  readonly equalWidths?: boolean;
  /** Whether only the icons are shown where the labels do not fit. */
  readonly iconOnlyFallback?: boolean;
}

export interface MeasuredSegments {
  readonly labelsShown: boolean;
  readonly naturalWidth: number;
  readonly widths: readonly number[];
}

/** The width that a group takes where it may be `available` wide. */
export function measureButtonSegments(
  group: ButtonSegments,
  text: TextMeasure,
  available: number,
): MeasuredSegments {
  const labelled = measure(group, text, true);
  const canDropLabels = group.iconOnlyFallback && group.options.every(option => option.icon);
  return canDropLabels && labelled.naturalWidth > available ? measure(group, text, false) : labelled;
}

function measure(group: ButtonSegments, text: TextMeasure, labelsShown: boolean): MeasuredSegments {
  const { options, fontSize = 13, segmentPadding = 10, minSegmentWidth = 0, equalWidths } = group;
  const size = { fontSize, padding: segmentPadding, minWidth: minSegmentWidth };
  const own = options.map(option =>
    measureSegmentWidth(labelsShown ? option : { ...option, label: '' }, size, text),
  );
  const widths = equalWidths ? own.map(() => Math.max(...own)) : own;
  return { labelsShown, naturalWidth: sumOf(widths) + 2 * trackPadding, widths };
}

export interface FittedSegments {
  readonly widths: readonly number[];
  /** Less than 1 where the letters must be smaller to fit. */
  readonly labelScale: number;
}

/**
 * The widths that are drawn: segments are narrower than they want where they must be, and wider where they are to fill
 * a line.
 */
export function fitButtonSegments(
  group: ButtonSegments & { readonly expand?: boolean },
  measured: MeasuredSegments,
  text: TextMeasure,
  available: number,
): FittedSegments {
  const { options, fontSize = 13, minSegmentWidth = 0, expand = false } = group;
  const { naturalWidth, labelsShown } = measured;
  const inner = Math.max(0, available - 2 * trackPadding);
  if (available >= naturalWidth) {
    const fills = expand && Number.isFinite(available);
    return { widths: fills ? widen(measured.widths, inner) : measured.widths, labelScale: 1 };
  }
  const floor = Math.max(minSegmentWidth, 1.9 * fontSize);
  const widths = distributeSegmentWidths(measured.widths, inner, floor);
  return { widths, labelScale: labelsShown ? labelScale(options, widths, fontSize, text) : 1 };
}

/** Widens segments to fill a line: equal shares, unless one of the labels needs more. */
function widen(widths: readonly number[], width: number): readonly number[] {
  const share = width / widths.length;
  const extra = (width - sumOf(widths)) / widths.length;
  return Math.max(...widths) <= share ? widths.map(() => share) : widths.map(own => own + extra);
}
