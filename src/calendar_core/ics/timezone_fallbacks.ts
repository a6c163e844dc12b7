import { FormatError } from '../../base/text/format_error.ts';
import { resolveTimeZone } from '../time/resolve_time_zone.ts';
import { parseTimezoneDefinitionCached } from '../time/timezone_definition.ts';
import { normalizeTimeZoneId } from '../time/zone_names.ts';
import { icsComponentBlocks } from './content_lines.ts';
import { readIcsPropertyValues } from './properties.ts';

/** Whether a definition can be read does not depend on the year. */
const anyYear = 2026;

/** For VTIMEZONEs that cannot be read: known zones to use instead of their TZIDs. */
export function vtimezoneFallbackZones(text: string): Map<string, string> {
  const zones = new Map<string, string>();
  for (const block of icsComponentBlocks(text, 'VTIMEZONE')) {
    const [tzid] = readIcsPropertyValues(block, 'TZID');
    if (tzid === undefined || isReadable(block)) continue;
    const offsets = new Set(readIcsPropertyValues(block, 'TZOFFSETTO'));
    const zone = [
      readIcsPropertyValues(block, 'X-LIC-LOCATION')[0],
      readIcsPropertyValues(block, 'TZURL')[0],
      tzid,
      offsets.size === 1 ? [...offsets][0] : undefined,
    ]
      .map(candidate => normalizeTimeZoneId(candidate ?? null))
      .find(candidate => resolveTimeZone(candidate) !== null);
    if (zone && zone !== tzid) zones.set(tzid, zone);
  }
  return zones;
}

function isReadable(definition: string): boolean {
  try {
    parseTimezoneDefinitionCached(definition, anyYear);
    return true;
  } catch (error) {
    if (error instanceof FormatError) return false;
    throw error;
  }
}
