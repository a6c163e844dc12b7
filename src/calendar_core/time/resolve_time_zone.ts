import { FormatError } from '../../base/text/format_error.ts';
import { ZoneRules } from '../../base/time/zone_rules.ts';
import { parseTimezoneDefinitionCached } from './timezone_definition.ts';
import { findZone } from './zone_database.ts';
import { normalizeTimeZoneId, normalizeTimeZoneName, parseUtcOffset, utcOffsetName } from './zone_names.ts';

const rulesByText = new Map<string, ZoneRules>();

/**
 * The rules of a zone given by an id, a Windows name or an offset. A VTIMEZONE definition stored beside the text
 * comes first, read for the year in question. Null for an unknown zone.
 */
export function resolveTimeZone(zoneText: string | null): ZoneRules | null;
export function resolveTimeZone(
  zoneText: string | null,
  year: number,
  definition: string | null | undefined,
): ZoneRules | null;
export function resolveTimeZone(
  zoneText: string | null,
  year = 0,
  definition: string | null = null,
): ZoneRules | null {
  if (!zoneText?.trim()) return null;
  if (definition) {
    try {
      return parseTimezoneDefinitionCached(definition, year);
    } catch (error) {
      if (!(error instanceof FormatError)) throw error;
    }
  }
  const known = rulesByText.get(zoneText);
  if (known) return known;
  const rules = resolveText(zoneText);
  if (rules) rulesByText.set(zoneText, rules);
  return rules;
}

/** A zone text with the definition that belongs to it; null where the text says it all. */
interface StoredZone {
  readonly zone: string | null;
  readonly definition: string | null;
}

/** Whether a definition has summer time does not depend on the year. */
const anyYear = 2026;

/**
 * The zone text and definition to store for a zone that a calendar file defines. What reads as an offset may have
 * summer time all the same: "(UTC+01:00) Amsterdam, Berlin".
 */
export function storedZoneOf(zoneText: string | null, definition: string | null): StoredZone {
  const text = zoneText?.trim();
  const zone = normalizeTimeZoneId(zoneText);
  if (!text || !definition || normalizeTimeZoneName(text) !== null) return { zone, definition: null };
  const offset = parseUtcOffset(text);
  const rules = resolveTimeZone(text, anyYear, definition);
  const isOffset = offset !== null && rules?.entries.every(entry => entry.offset === offset);
  return isOffset ? { zone, definition: null } : { zone: text, definition };
}

function resolveText(zoneText: string): ZoneRules | null {
  const offset = parseUtcOffset(zoneText);
  const name = offset ? null : normalizeTimeZoneName(zoneText);
  if (name !== null) return findZone(name);
  return offset === null ? null : ZoneRules.fixed(utcOffsetName(offset), offset);
}
