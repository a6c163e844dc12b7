import type { DateTime } from '../../../base/time/date_time.ts';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
  type ZonedSpan,
} from '../../../calendar_core/recurrence/repeating_item.ts';
import {
  toLocalWithTimezone,
  toTimeZone,
  zonedWallTimeToUtc,
} from '../../../calendar_core/time/zone_conversion.ts';

/** What a form or a record's `copyWith` takes over when a zone has changed. */
export type ZonedTimes = Omit<ZonedSpan, 'allDay'>;

interface Zone {
  /** The id of the zone. Empty: the device's. */
  readonly id: string | null;
  /** A VTIMEZONE text for a zone that only a calendar file defines. */
  readonly definition: string | null;
}

/** The same moment as the clocks of the other zone show it. */
export function convertZoneKeepingInstant(time: DateTime, from: Zone, to: Zone): DateTime {
  if (from.id === to.id) return time;
  return toTimeZone(zonedWallTimeToUtc(time, from.id, from.definition), to.id, to.definition);
}

/** Gives the start another zone, in which it stays the same moment. So does the end, whose zone stays too. */
export function changeStartZone(span: ZonedSpan, zoneId: string): ZonedTimes {
  const { start, end } = span;
  if (!start) return span;
  const zone = knownZone(span, zoneId);
  // The end's zone is named in any case: an end without one would follow the start into the new zone.
  return times(convertZoneKeepingInstant(start, startZoneOf(span), zone), zone, end, endZoneOf(span));
}

export function changeEndZone(span: ZonedSpan, zoneId: string): ZonedTimes {
  const { start, end } = span;
  if (!end) return span;
  const zone = knownZone(span, zoneId);
  return times(start, startZoneOf(span), convertZoneKeepingInstant(end, endZoneOf(span), zone), zone);
}

/** Changes the zone of an item with one time only, which is start and end. */
export function changeOnlyZone(span: ZonedSpan, zoneId: string): ZonedTimes {
  const { start } = span;
  if (!start) return span;
  const zone = knownZone(span, zoneId);
  const moment = convertZoneKeepingInstant(start, startZoneOf(span), zone);
  return times(moment, zone, moment, zone);
}

/** The same moments on the device's clock, for a form that stops showing zones. All-day items stay as they are. */
export function leaveZones(span: ZonedSpan): ZonedTimes {
  if (span.allDay) return span;
  const device = { id: deviceTimeZone().name, definition: null };
  const onDevice = (time: DateTime | null, { id, definition }: Zone) =>
    time && toLocalWithTimezone(time, id, definition).asWall().with({ millisecond: 0, microsecond: 0 });
  return times(onDevice(span.start, startZoneOf(span)), device, onDevice(span.end, endZoneOf(span)), device);
}

function times(start: DateTime | null, startZone: Zone, end: DateTime | null, endZone: Zone): ZonedTimes {
  return {
    start,
    startTimezone: startZone.id,
    startTimezoneDefinition: startZone.definition,
    end,
    endTimezone: endZone.id,
    endTimezoneDefinition: endZone.definition,
  };
}

function startZoneOf({ startTimezone, startTimezoneDefinition }: ZonedSpan): Zone {
  return { id: startTimezone, definition: startTimezoneDefinition };
}

function endZoneOf(span: ZonedSpan): Zone {
  return { id: endTimezoneOf(span), definition: pickEndTimezoneDefinition(span) };
}

/**
 * Finds a zone by its id. One that only a calendar file defines can be picked again for the other end of the same item.
 */
function knownZone(span: ZonedSpan, id: string): Zone {
  return [startZoneOf(span), endZoneOf(span)].find(zone => zone.id === id) ?? { id, definition: null };
}
