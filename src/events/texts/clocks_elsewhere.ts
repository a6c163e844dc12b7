import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { clockText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
  type ZonedSpan,
} from '../../calendar_core/recurrence/repeating_item.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import { timeZoneDisplayName } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import type { ShownSpan } from '../range/item_days.ts';

/** What the clocks show where something begins and ends, as far as that is another time than here: "上海 16:05". */
export interface ClocksElsewhere {
  readonly start: string;
  /** Empty also where the start says it all. */
  readonly end: string;
}

/**
 * The clocks of an item, or null where they show what they show here. `times` are those of an occurrence, by the clocks
 * of the item.
 */
export function clocksElsewhere(
  item: ZonedSpan,
  shown: ShownSpan,
  times: Pick<ZonedSpan, 'start' | 'end'> = item,
): ClocksElsewhere | null {
  const { startTimezone, startTimezoneDefinition } = item;
  const endTimezone = endTimezoneOf(item);
  const { name: here } = deviceTimeZone();
  // This ends it for nearly all items: each start reads thousands.
  if (item.allDay || [startTimezone, endTimezone].every(zone => !zone || zone === here)) return null;
  const start = clockIn(startTimezone, startTimezoneDefinition, times.start, shown.start);
  const definition = pickEndTimezoneDefinition(item);
  const end = endTimezone === startTimezone ? '' : clockIn(endTimezone, definition, times.end, shown.end);
  return start || end ? { start, end } : null;
}

function clockIn(
  zone: string | null,
  definition: string | null,
  time: DateTime | null,
  shown: DateTime | null,
): string {
  // Many programs write in UTC whatever they know the moment of: it is no place.
  const own = zone && zone !== 'UTC' && time && toTimeZone(time, zone, definition);
  if (!own || !shown || own.reading === shown.asWall().reading) return '';
  const day = own.isSameDay(shown) ? '' : `${monthDayText(own)} `;
  return `${timeZoneDisplayName(zone)} ${day}${clockText(own)}`;
}

/** Adds the clocks elsewhere to a text: "13:00 - 01:05（上海 16:05）" */
export function withClocks(text: string, { start, end }: ClocksElsewhere): string {
  return `${text}（${[start, end].filter(Boolean).join(' - ')}）`;
}
