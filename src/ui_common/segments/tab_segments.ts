import type { TextMeasure } from '../text_measure/text_measure.ts';
import { measureSegmentWidth, type SegmentContent, sumOf, trackPadding } from './segment_widths.ts';
import type { Layout } from './steady_layout.ts';

export interface TabSegments {
  readonly tabs: readonly SegmentContent[];
  readonly chosen: number;
  /** Whether each tab has the width of its content instead of an equal share. Needs icons. */
  readonly sizeByContent: boolean;
  readonly isTouch: boolean;
}

/** One way to show the tabs. Those that do not even have room for their icons scroll. */
export interface TabLayout extends Layout {
  /** Which tabs show their label. The others show their icon. */
  readonly labels: 'all' | 'chosen' | 'none';
  readonly widths: readonly number[];
}

export const tabFontSize = 14;
const widestEqualTabs = 340;

/** All ways to show the tabs, the widest first. */
export function tabLayouts(segments: TabSegments, text: TextMeasure): readonly TabLayout[] {
  const { tabs, chosen, isTouch } = segments;
  const hasIcons = tabs.every(tab => tab.icon);
  const sizeByContent = segments.sizeByContent && hasIcons;
  const minWidth = isTouch ? 44 : 34;
  const size = { fontSize: tabFontSize, padding: sizeByContent ? 8 : 4, minWidth };
  const widths = tabs.map(tab => measureSegmentWidth(tab, size, text));
  const widest = Math.max(...widths);
  const iconWidth = Math.max(minWidth, 2 * tabFontSize * text.textScale);
  const track = 2 * trackPadding;
  const iconsOnly = { labels: 'none', neededWidth: iconWidth * tabs.length + track } as const;

  if (!sizeByContent) {
    const shares = tabs.map(() => (widestEqualTabs * text.textScale - track) / tabs.length);
    const labelled = { labels: 'all', widths: shares, neededWidth: widest * tabs.length + track } as const;
    return hasIcons ? [labelled, { ...iconsOnly, widths: shares }] : [labelled];
  }
  const iconWidths = tabs.map(() => iconWidth);
  return [
    { labels: 'all', widths, neededWidth: sumOf(widths) + track },
    {
      labels: 'chosen',
      widths: widths.map((width, index) => (index === chosen ? width : iconWidth)),
      neededWidth: widest + iconWidth * (tabs.length - 1) + track,
    },
    { ...iconsOnly, widths: iconWidths },
  ];
}
