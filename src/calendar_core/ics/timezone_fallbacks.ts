import { FormatError } from '../../base/text/format_error.ts';
import { resolveTimeZone } from '../time/resolve_time_zone.ts';
import { parseTimezoneDefinitionCached } from '../time/timezone_definition.ts';
import { normalizeTimeZoneId } from '../time/zone_names.ts';
import { readIcsPropertyValues } from './properties.ts';

/** Whether a definition can be read does not depend on the year. */
const anyYear = 2026;

/** Known zones, by the TZIDs of VTIMEZONEs that cannot be read, in place of which they are used. */
export function vtimezoneFallbackZones(definitions: Iterable<string>): ReadonlyMap<string, string> {
  const zones = new Map<string, string>();
  for (const definition of definitions) {
    const [tzid] = readIcsPropertyValues(definition, 'TZID');
    if (tzid === undefined || isReadableDefinition(definition)) continue;
    const offsets = new Set(readIcsPropertyValues(definition, 'TZOFFSETTO'));
    const zone = [
      readIcsPropertyValues(definition, 'X-LIC-LOCATION')[0],
      readIcsPropertyValues(definition, 'TZURL')[0],
      tzid,
      offsets.size === 1 ? [...offsets][0] : undefined,
    ]
      .map(candidate => normalizeTimeZoneId(candidate ?? null))
      .find(candidate => resolveTimeZone(candidate) !== null);
    if (zone && zone !== tzid) zones.set(tzid, zone);
  }
  return zones;
}

export function isReadableDefinition(definition: string): boolean {
  try {
    parseTimezoneDefinitionCached(definition, anyYear);
    return true;
  } catch (error) {
    if (error instanceof FormatError) return false;
    throw error;
  }
}
