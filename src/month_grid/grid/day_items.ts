import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../events/store/day_changes.ts';
import { type Color, cssColor } from '../../ui_common/look/color.ts';

/** Their items have colours of their own; elsewhere the calendar's colour says more. */
const ownColorCategories = ['default_category_note', 'default_category_record', 'default_category_course'];

/**
 * What stands for the items of a day that has no room for bars, by `epochDay`: at most three colours. Without any there is
 * one grey dot. Days without items are missing.
 */
export function dotsOfDays(
  entries: readonly ViewEntry[],
  days: DaySpan,
  { enableMultiEventDots }: Pick<AppSettings, 'enableMultiEventDots'>,
): ReadonlyMap<number, readonly string[]> {
  const dots = new Map<number, string[]>();
  for (const entry of entries) {
    const { first, last } = monthDaysOfSpan(entry);
    const color = enableMultiEventDots ? dotColor(entry) : null;
    for (let day = Math.max(first, days.first); day <= Math.min(last, days.last); day++) {
      const colors = dots.get(day) ?? [];
      dots.set(day, colors);
      if (color && colors.length < 3 && !colors.includes(color)) colors.push(color);
    }
  }
  return dots;
}

function dotColor({ categoryId, color, storedColor }: ViewEntry): string | null {
  const own = isVisible(storedColor) ? storedColor : null;
  const shown = (ownColorCategories.includes(categoryId) && own) || (isVisible(color) ? color : own);
  return shown ? cssColor(shown) : null;
}

function isVisible(color: Color | null): boolean {
  return color !== null && color >>> 24 > 0;
}
