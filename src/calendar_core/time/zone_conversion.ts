import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { resolveTimeZone } from './resolve_time_zone.ts';

// Stored times are wall readings that belong to the zone stored beside them. These functions take both, and the
// VTIMEZONE definition of the zone where there is one. An empty zone means the device's.

const loggedZones = new Set<string>();

/** The instant at which the zone's clocks show this reading. */
export function wallTimeToInstant(wallTime: DateTime, rules: ZoneRules): DateTime {
  return DateTime.fromInstant(rules.instantOfReading(wallTime.reading), wallTime.microsecond);
}

/** What the zone's clocks show: an instant is converted, a wall reading is the zone's already. */
export function toTimeZone(value: DateTime, zoneText: string | null, definition?: string | null): DateTime {
  if (value.kind === 'wall' || !zoneText) return value.asWall();
  const rules = resolveTimeZone(zoneText, value.year, definition);
  if (rules) return value.toZone(rules).asWall();
  return value.kind === 'utc' ? value.toDeviceTime() : value.asWall();
}

/** The instant of a wall reading of the zone; one of the device's time when the zone is unknown. */
export function zonedWallTimeToUtc(
  value: DateTime,
  zoneText: string | null,
  definition?: string | null,
): DateTime {
  const rules = value.kind === 'wall' ? resolveTimeZone(zoneText, value.year, definition) : null;
  return rules ? wallTimeToInstant(value, rules) : value.toUtc();
}

/** The same moment on the device's clock. */
export function toLocalWithTimezone(
  value: DateTime,
  zoneText: string | null,
  definition?: string | null,
): DateTime {
  if (!zoneText) return value;
  const rules = resolveTimeZone(zoneText, value.year, definition);
  if (rules) {
    const moment = value.kind === 'wall' ? wallTimeToInstant(value, rules) : value;
    return moment.toZone(deviceTimeZone());
  }
  // One warning is enough: the calendar asks again for every day that it draws.
  if (!loggedZones.has(zoneText)) {
    loggedZones.add(zoneText);
    console.warn(`toLocalWithTimezone: unknown timezone "${zoneText}", treating as local`);
  }
  return value.kind === 'utc' ? value.toDeviceTime() : value;
}

/** What the zone's clocks show when the device's clock shows this. The reverse of `toLocalWithTimezone`. */
export function wallTimeInZone(
  localTime: DateTime,
  zoneText: string | null,
  definition?: string | null,
): DateTime {
  const rules = resolveTimeZone(zoneText, localTime.year, definition);
  if (rules) return localTime.toZone(rules).asWall();
  return zoneText && localTime.kind === 'utc' ? localTime.toDeviceTime() : localTime.asWall();
}

/** The day of a value as its zone counts it. */
export function dateOnlyInZone(value: DateTime, zoneText: string | null): DateTime {
  if (value.kind !== 'utc') return value.date;
  const rules = resolveTimeZone(zoneText);
  return (rules ? value.toZone(rules) : value.toDeviceTime()).date;
}
