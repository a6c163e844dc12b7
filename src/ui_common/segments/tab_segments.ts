import type { TextMeasure } from '../text_measure/text_measure.ts';
import { measureSegmentWidth, type SegmentContent, sumOf, trackPadding } from './segment_widths.ts';
import type { Layout } from './steady_layout.ts';

export interface TabSegments {
  readonly tabs: readonly SegmentContent[];
  readonly chosen: number;
  /** Gives each tab the width of its content instead of an equal share. Needs icons. */
  readonly sizeByContent: boolean;
  readonly isTouch: boolean;
}

/** What does not even have room for the icons scrolls. */
export interface TabLayout extends Layout {
  /** Tabs without their label show their icon. */
  readonly labels: 'all' | 'chosen' | 'none';
  readonly widths: readonly number[];
}

export const tabFontSize = 14;
const widestEqualTabs = 340;

/** All ways to show the tabs, the widest first. */
export function tabLayouts(segments: TabSegments, text: TextMeasure): readonly TabLayout[] {
  const { tabs, chosen, sizeByContent, isTouch } = segments;
  const minWidth = isTouch ? 44 : 34;
  const padding = sizeByContent ? 10 : 4;
  const widths = tabs.map(tab =>
    measureSegmentWidth(tab, { fontSize: tabFontSize, padding, minWidth }, text),
  );
  const widest = Math.max(...widths);
  const iconWidth = Math.max(minWidth, 2 * tabFontSize * text.textScale);
  const iconWidths = tabs.map(() => iconWidth);
  const outer = 2 * trackPadding;
  const iconsOnly = { labels: 'none', neededWidth: iconWidth * tabs.length + outer } as const;

  if (!sizeByContent) {
    const shares = tabs.map(() => (widestEqualTabs * text.textScale - outer) / tabs.length);
    const labelled = { labels: 'all', widths: shares, neededWidth: widest * tabs.length + outer } as const;
    return tabs.every(tab => tab.icon) ? [labelled, { ...iconsOnly, widths: shares }] : [labelled];
  }
  return [
    { labels: 'all', widths, neededWidth: sumOf(widths) + outer },
    {
      labels: 'chosen',
      widths: iconWidths.map((width, index) => (index === chosen ? (widths[index] ?? width) : width)),
      neededWidth: widest + iconWidth * (tabs.length - 1) + outer,
    },
    { ...iconsOnly, widths: iconWidths },
  ];
}
