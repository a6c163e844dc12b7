/*
 * Makes the texts for an item's title and time.
 */
import { clockText } from '../../calendar_core/days/date_texts.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';

export function titleText({ title }: ViewEntry): string {
  return title.trim() || '无标题';
}

/** The time of an item: 14:00–15:30 */
export function spanText({ start, end }: Pick<ViewEntry, 'start' | 'end'>): string {
  // An item without an end shows its start twice: 14:00–14:00.
  return `${clockText(start)}–${clockText(end ?? start)}`;
}
