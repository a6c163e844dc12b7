import { daysOfSpan } from '../../events/range/item_days.ts';
import { type PlacedEntry, placeEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { BarGrid } from '../bars/bar_layout.ts';
import type { MonthLayout, MonthPageDays } from '../grid/month_layout.ts';
import type { MonthHands } from './month_hands.ts';

/** What a page shows of what is being done by hand. */
export interface HandPreview {
  /** An item that has the first place among the bars of its days. */
  readonly firstBar: ViewEntry | null;
  /** A bar that lies over the others. */
  readonly over: OverlaidBars | null;
}

interface OverlaidBars {
  readonly items: readonly [PlacedEntry];
  readonly grid: BarGrid;
  /** How far the bars lie below the upper edge of their row of days, in pixels. */
  readonly top: number;
}

interface PageParts {
  readonly days: MonthPageDays;
  readonly layout: MonthLayout;
}

const barHeight = 18;
const nothing: HandPreview = { firstBar: null, over: null };

export function handPreview(hands: MonthHands | undefined, { days, layout }: PageParts): HandPreview {
  const [drawn, stretched] = [hands?.drawn.value, hands?.stretched.value];
  const overlay = (entry: ViewEntry, top: number, shown: DaySpan): HandPreview => ({
    firstBar: null,
    over: { items: [placeEntry(entry)], top, grid: oneLane({ days, layout }, shown) },
  });
  if (stretched && covers(stretched.entry, days.withItems)) {
    return overlay(stretched.entry, stretched.top, days.withItems);
  }
  if (!drawn || !covers(drawn, days.shown)) return nothing;
  // The drawn days stand among the bars where they can. A single lane only counts what has no bar, and days of other
  // months have no bars.
  if (layout.laneCount > 1 && !selectionLeavesMonth(drawn, days)) return { firstBar: drawn, over: null };
  const { headHeight, rowHeight } = layout;
  const hasRoom = rowHeight >= headHeight + barHeight + 1;
  return overlay(drawn, hasRoom ? headHeight + 1 : Math.max(rowHeight - barHeight, 1), days.shown);
}

function selectionLeavesMonth(drawn: ViewEntry, { shown, withItems }: MonthPageDays): boolean {
  const { first, last } = daysOfSpan(drawn);
  return Math.max(first, shown.first) < withItems.first || Math.min(last, shown.last) > withItems.last;
}

function covers(entry: ViewEntry, days: DaySpan): boolean {
  const { first, last } = daysOfSpan(entry);
  return first <= days.last && last >= days.first;
}

function oneLane({ days, layout }: PageParts, shown: DaySpan): BarGrid {
  const { firstCell: firstDay, rowCount } = days;
  const { cellWidth, isCompact } = layout;
  return { firstDay, rowCount, days: shown, laneCount: 1, cellWidth, isCompact };
}
