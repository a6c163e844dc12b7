import type { DateTime } from '../../base/time/date_time.ts';
import { isTiedToZone } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { toTimeZone, zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import type { SeriesItem } from '../series/series_item.ts';

/**
 * The right end of an item. One that lies before the start moves to the start's day, at its own time of day, or to the
 * day after when that is still too early.
 */
export function repairEventEnd(item: RepeatingItem): DateTime | null {
  const { end } = item;
  const start = startOnClockOfEnd(item);
  if (!start || !end?.isBefore(start)) return end;
  const moved = end.addDays(start.daysSince(end));
  return moved.isBefore(start) ? moved.addDays(1) : moved;
}

/** The item with its right end; the same object when it has that already. */
export function withRepairedEnd<Item extends SeriesItem<Item>>(item: Item): Item {
  const end = repairEventEnd(item);
  return end === item.end ? item : item.copyWith({ end });
}

function startOnClockOfEnd(item: RepeatingItem): DateTime | null {
  const { start, startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = item;
  if (!start || !endTimezone || endTimezone === startTimezone || !isTiedToZone(item)) return start;
  const instant = zonedWallTimeToUtc(start, startTimezone, startTimezoneDefinition);
  return toTimeZone(instant, endTimezone, endTimezoneDefinition);
}
