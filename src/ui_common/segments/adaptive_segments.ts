import type { TextMeasure } from '../text_measure/text_measure.ts';
import { measureSegmentWidth, type SegmentContent, sumOf } from './segment_widths.ts';

export interface AdaptiveSegments {
  readonly items: readonly (SegmentContent & { readonly compactIcon?: unknown })[];
  /** The place of the current choice. */
  readonly selected: number;
  readonly fontSize: number;
  readonly isTouch: boolean;
  readonly hasReplacement: boolean;
}

/** One way to show the choices. */
export interface AdaptiveLayout {
  readonly form: 'labels' | 'icons' | 'menu' | 'replacement';
  /** Places of the choices that have a segment of their own. The menu holds the others. */
  readonly shown: readonly number[];
  /** Of the segments, then of the menu's button where there is one. */
  readonly widths: readonly number[];
}

/** All ways to show the choices, the widest first. */
export function adaptiveLayouts(segments: AdaptiveSegments, text: TextMeasure): readonly AdaptiveLayout[] {
  const { items, selected, fontSize, isTouch, hasReplacement } = segments;
  const minWidth = isTouch ? 44 : 36;
  const widthOf = (content: SegmentContent, padding: number) =>
    measureSegmentWidth(content, { fontSize, padding, minWidth }, text);
  const all = items.map((_, index) => index);
  const labelled = (shown: readonly number[], padding: number, more: readonly number[] = []) => ({
    form: 'labels' as const,
    shown,
    widths: [
      ...items.filter((_, index) => shown.includes(index)).map(item => widthOf(item, padding)),
      ...more,
    ],
  });

  const layouts: AdaptiveLayout[] = [11, 9, 6].map(padding => labelled(all, padding));
  if (hasReplacement) {
    if (items.every(item => item.compactIcon)) {
      layouts.push({
        form: 'icons',
        shown: all,
        widths: all.map(() => Math.max(minWidth, 2 * fontSize * text.textScale)),
      });
    }
    layouts.push({ form: 'replacement', shown: [], widths: [] });
    return layouts;
  }

  const more = [widthOf({ label: '更多' }, 9)];
  for (let shown = all; shown.length > 1; ) {
    // They go from the end, and the current choice stays.
    const last = shown.findLast(index => index !== selected);
    shown = shown.filter(index => index !== last);
    layouts.push(labelled(shown, 9, more));
  }
  const current = items[selected];
  if (current && items.length > 1) {
    layouts.push({ form: 'menu', shown: [], widths: [widthOf({ ...current, icon: true }, 9)] });
  }
  return layouts;
}

/** With the track around the segments and a little to spare. */
export function neededWidth({ widths }: AdaptiveLayout, isTouch: boolean): number {
  return sumOf(widths) + (isTouch ? 6 : 8);
}
