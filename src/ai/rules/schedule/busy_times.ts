import type { DateTime } from '../../../base/time/date_time.ts';
import { microsPerMinute } from '../../../base/time/duration.ts';
import { clockText } from '../../../calendar_core/days/date_texts.ts';
import type { ShownSpan } from '../../../events/range/item_days.ts';
import type { SentItem } from '../items/sent_items.ts';

export interface TimeSpan {
  readonly start: DateTime;
  readonly end: DateTime;
}

/** The items that take time, in order. What lasts the whole day or is only due does not. */
export function busyItems(items: readonly SentItem[]): readonly (SentItem & TimeSpan)[] {
  const busy = items.flatMap(item => {
    const { start, end, allDay } = item;
    return start && end?.isAfter(start) && !allDay ? [{ ...item, start, end }] : [];
  });
  return busy.sort((a, b) => a.start.reading - b.start.reading);
}

export function minutesOf({ start, end }: TimeSpan): number {
  return Math.round(end.since(start) / microsPerMinute);
}

/** The free times between the items, whatever their order. */
export function freeSpans(
  within: TimeSpan,
  busy: readonly Pick<ShownSpan, 'start' | 'end'>[],
): readonly TimeSpan[] {
  const free: TimeSpan[] = [];
  let from = within.start;
  for (const { start, end } of busy.toSorted((a, b) => a.start.compareTo(b.start))) {
    if (!start.isBefore(within.end)) break;
    if (start.isAfter(from)) free.push({ start: from, end: start });
    if (end?.isAfter(from)) from = end;
  }
  return from.isBefore(within.end) ? [...free, { start: from, end: within.end }] : free;
}

/** Writes a time like 09:00-10:30. */
export function spanText({ start, end }: TimeSpan): string {
  return `${clockText(start)}-${clockText(end)}`;
}

/** Writes a length like 45 分钟 or 1.5 小时. */
export function lengthText(minutes: number): string {
  return minutes < 60 ? `${minutes} 分钟` : `${hoursOf(minutes)} 小时`;
}

export function hoursOf(minutes: number): number {
  return Math.round(minutes / 6) / 10;
}
