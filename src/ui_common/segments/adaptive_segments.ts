import type { TextMeasure } from '../text_measure/text_measure.ts';
import { measureSegmentWidth, type SegmentContent, sumOf } from './segment_widths.ts';
import type { Layout } from './steady_layout.ts';

export interface AdaptiveSegments {
  readonly items: readonly (SegmentContent & { readonly compactIcon?: unknown })[];
  /** The place of the current choice. */
  readonly selected: number;
  readonly fontSize: number;
  readonly isTouch: boolean;
  readonly hasReplacement: boolean;
}

export interface AdaptiveLayout extends Layout {
  readonly form: 'labels' | 'icons' | 'menu' | 'replacement';
  /** Places of the choices that have a segment of their own. The menu holds the others. */
  readonly shown: readonly number[];
  /** The widths of the segments, then of the menu's button where there is one. */
  readonly widths: readonly number[];
}

/** All ways to show the choices, the widest first. */
export function adaptiveLayouts(segments: AdaptiveSegments, text: TextMeasure): readonly AdaptiveLayout[] {
  const { items, selected, fontSize, isTouch, hasReplacement } = segments;
  const minWidth = isTouch ? 44 : 36;
  const widthOf = (content: SegmentContent, padding: number) =>
    measureSegmentWidth(content, { fontSize, padding, minWidth }, text);
  const layout = (form: AdaptiveLayout['form'], shown: readonly number[], widths: readonly number[]) => ({
    form,
    shown,
    widths,
    // Includes the track around the segments, and a little to spare.
    neededWidth: sumOf(widths) + (isTouch ? 6 : 8),
  });

  const all = items.map((_, index) => index);
  const layouts = [11, 9, 6].map(padding =>
    layout(
      'labels',
      all,
      items.map(item => widthOf(item, padding)),
    ),
  );
  if (hasReplacement) {
    const iconWidth = Math.max(minWidth, 2 * fontSize * text.textScale);
    const icons = layout(
      'icons',
      all,
      items.map(() => iconWidth),
    );
    const canShowIcons = items.every(item => item.compactIcon);
    return [...layouts, ...(canShowIcons ? [icons] : []), layout('replacement', [], [])];
  }

  const widths = items.map(item => widthOf(item, 9));
  const moreWidth = widthOf({ label: '更多' }, 9);
  for (let shown = all; shown.length > 1; ) {
    // Segments give way from the end, and the current choice stays.
    const last = shown.findLast(index => index !== selected);
    shown = shown.filter(index => index !== last);
    layouts.push(layout('labels', shown, [...widths.filter((_, index) => shown.includes(index)), moreWidth]));
  }
  const current = items[selected];
  if (current && items.length > 1) {
    layouts.push(layout('menu', [], [widthOf({ label: current.label, icon: true }, 9)]));
  }
  return layouts;
}
