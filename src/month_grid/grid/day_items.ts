import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { type Color, cssColor } from '../../ui_common/look/color.ts';

/** Categories whose items have colours of their own; elsewhere the calendar's colour says more. */
const ownColorCategories = ['default_category_note', 'default_category_record', 'default_category_course'];

/**
 * The dots that stand for the items of a day that has no room for bars, by `epochDay`: at most three colours. An empty
 * list means one grey dot. Days without items are missing.
 */
export function dotsOfDays(
  items: readonly PlacedEntry[],
  days: DaySpan,
  { enableMultiEventDots }: Pick<AppSettings, 'enableMultiEventDots'>,
): ReadonlyMap<number, readonly string[]> {
  return collectDots(items, days, (colors, item) => {
    // Looked up only where it is needed: an entry is worked out when somebody looks at it.
    const color = enableMultiEventDots ? dotColor(item.entry) : null;
    if (color && !colors.includes(color)) colors.push(color);
  });
}

/** One dot for each of the first three items of a day, whatever the user has chosen for the calendar. */
export function dotsOfItems(
  items: readonly PlacedEntry[],
  days: DaySpan,
): ReadonlyMap<number, readonly string[]> {
  return collectDots(items, days, (colors, { entry }) =>
    colors.push(dotColor(entry) ?? 'var(--cv-accent-text)'),
  );
}

function collectDots(
  items: readonly PlacedEntry[],
  days: DaySpan,
  add: (colors: string[], item: PlacedEntry) => void,
): ReadonlyMap<number, readonly string[]> {
  const dots = new Map<number, string[]>();
  for (const item of items) {
    for (let day = Math.max(item.first, days.first); day <= Math.min(item.lastInMonth, days.last); day++) {
      const colors = dots.get(day) ?? [];
      dots.set(day, colors);
      if (colors.length < 3) add(colors, item);
    }
  }
  return dots;
}

/** How many items there are on each day, by `epochDay`. Days without items are missing. */
export function itemCountsOfDays(
  items: readonly Pick<PlacedEntry, 'first' | 'lastInMonth'>[],
  days: DaySpan,
): ReadonlyMap<number, number> {
  const counts = new Map<number, number>();
  for (const { first, lastInMonth } of items) {
    for (let day = Math.max(first, days.first); day <= Math.min(lastInMonth, days.last); day++) {
      counts.set(day, (counts.get(day) ?? 0) + 1);
    }
  }
  return counts;
}

function dotColor({ categoryId, color, storedColor }: ViewEntry): string | null {
  const own = isVisible(storedColor) ? storedColor : null;
  const shown = (ownColorCategories.includes(categoryId) && own) || (isVisible(color) ? color : own);
  return shown ? cssColor(shown) : null;
}

function isVisible(color: Color | null): boolean {
  return color !== null && color >>> 24 > 0;
}
