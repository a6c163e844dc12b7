import type { DateTime } from '../../../base/time/date_time.ts';
import { type Duration, durationOf } from '../../../base/time/duration.ts';
import type { ZoneEntry } from '../../../base/time/zone_rules.ts';
import { resolveTimeZone } from '../../../calendar_core/time/resolve_time_zone.ts';
import {
  normalizeTimeZoneId,
  parseUtcOffset,
  utcOffsetName,
} from '../../../calendar_core/time/zone_names.ts';
import { placesInZone, zonesOfPlace } from '../../../calendar_core/time/zone_places.ts';

const universalTime = '协调世界时';

/** The name of a zone: 上海 for "Asia/Shanghai". A zone without a Chinese name has the last part of its id. */
export function timeZoneDisplayName(zone: string): string {
  if (/^(Etc\/)?(UTC|GMT)$/.test(zone)) return universalTime;
  // Such ids count to the west: Etc/GMT-8 is the time of China.
  const [, west] = /^Etc\/GMT([+-]?\d+)$/.exec(zone) ?? [];
  if (west !== undefined) return formatUtcOffset(durationOf({ hours: 0 - Number(west) }));
  return placesInZone(zone)[0] ?? zone.slice(zone.lastIndexOf('/') + 1).replaceAll('_', ' ');
}

/**
 * The words by which a zone can be found. Some zones have two ids, of which devices list one: Asia/Calcutta is
 * Asia/Kolkata.
 */
export function zoneSearchText(zone: string): string {
  const name = timeZoneDisplayName(zone);
  return [name, zone, ...placesInZone(zone), ...zonesOfPlace(name)]
    .join(' ')
    .toLowerCase()
    .replaceAll('_', ' ');
}

/** An offset as people know it: "UTC+08:00", "UTC+00:00". */
export function formatUtcOffset(offset: Duration): string {
  return offset === 0 ? 'UTC+00:00' : utcOffsetName(offset);
}

/** What holds in a zone at a moment; a wall reading is one of that zone. Null for an unknown zone. */
export function zoneEntryAt(
  zone: string,
  moment: DateTime,
  definition: string | null = null,
): ZoneEntry | null {
  const rules = resolveTimeZone(zone, moment.year, definition);
  const instant = moment.kind === 'wall' ? rules?.instantOfReading(moment.reading) : moment.instant;
  return rules && instant !== undefined ? rules.entryAt(instant) : null;
}

/** The offset in force at that moment, summer time included. */
export function zoneOffsetText(zone: string, moment: DateTime, definition?: string | null): string | null {
  const entry = zoneEntryAt(zone, moment, definition);
  return entry && formatUtcOffset(entry.offset);
}

interface ZoneLabelParts {
  /** A name in place of the zone's own. */
  readonly name?: string | undefined;
  readonly definition?: string | null | undefined;
}

/** The name of a zone with its offset: 上海 (UTC+08:00) */
export function zoneLabel(zone: string, moment: DateTime, parts: ZoneLabelParts = {}): string {
  const { name: givenName, definition } = parts;
  const offset = zoneOffsetText(zone, moment, definition);
  if (offset === null) return givenName ?? zone;
  const name = givenName ?? timeZoneDisplayName(normalizeTimeZoneId(zone) ?? zone);
  const isOffset = givenName === undefined && parseUtcOffset(zone) !== null && name !== universalTime;
  return isOffset || name === offset ? offset : `${name} (${offset})`;
}
