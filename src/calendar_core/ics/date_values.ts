import { DateTime } from '../../base/time/date_time.ts';
import { resolveTimeZone } from '../time/resolve_time_zone.ts';
import { toTimeZone, zonedWallTimeToUtc } from '../time/zone_conversion.ts';
import { normalizeTimeZoneId } from '../time/zone_names.ts';
import type { IcsDateValue } from './properties.ts';

const endsWithOffset = /[+-]\d{2}:?\d{2}$/;

/** Whether a time names its instant by a "Z" or an offset. */
export function isAbsoluteDateTimeText({ dt }: IcsDateValue): boolean {
  const text = dt.trim();
  return text.includes('T') && (text.endsWith('Z') || endsWithOffset.test(text));
}

/**
 * The instant of a value in UTC, else a wall reading. With a known zone the digits are that zone's clock even when a
 * "Z" follows: some programs write it after local times. Null for what is no date.
 */
export function readIcsDateValue({ dt, tzid }: IcsDateValue): DateTime | null {
  const value = DateTime.parse(dt.trim());
  if (!value || (value.kind === 'utc' && tzid === null)) return value;
  const zone = normalizeTimeZoneId(tzid);
  return resolveTimeZone(zone) ? value.asWall() : toTimeZone(value, zone);
}

/**
 * What the clocks of the target zone show at that moment, or those of the device without one. A date stays as it is,
 * and so does a time of no zone. `definitions` holds VTIMEZONEs by TZID.
 */
export function readIcsDateValueInZone(
  value: IcsDateValue,
  targetZone: string | null,
  definitions: ReadonlyMap<string, string>,
): DateTime | null {
  const read = readIcsDateValue(value);
  if (!read || !value.dt.includes('T')) return read;
  if (!targetZone) return read.toDeviceTime();
  const { tzid } = value;
  const moment = tzid === null ? read : zonedWallTimeToUtc(read, tzid, definitions.get(tzid));
  return toTimeZone(moment, targetZone, definitions.get(targetZone));
}
