import { type Duration, durationOf, microsPerMinute } from '../../base/time/duration.ts';
import { zoneOfWindowsName } from './windows_zones.ts';
import { zoneNameLike } from './zone_database.ts';

const offsetPattern = /^\(?\s*(?:UTC|GMT)?\s*([+-])\s*(\d{1,2})(?::?(\d{2}))?\s*\)?$/i;

function cleanTimeZoneText(text: string): string {
  return text.trim().replace(/[−–]/g, '-').replaceAll('\\', '/').replace(/^"|"$/g, '');
}

/** Reads an offset written like "UTC+8", "+0800" or "(UTC+05:30) Chennai, Kolkata". */
export function parseUtcOffset(text: string): Duration | null {
  const cleaned = cleanTimeZoneText(text);
  // The cities that follow a bracketed offset say nothing more.
  const offsetText = /^\([^)]*\)/.exec(cleaned)?.[0] ?? cleaned;
  if (/^\(?(?:UTC|GMT|Z)\)?$/i.test(offsetText)) return 0;
  const [, sign, hourText, minuteText = '0'] = offsetPattern.exec(offsetText) ?? [];
  const hours = Number(hourText);
  const minutes = Number(minuteText);
  if (!sign || minutes > 59 || hours * 60 + minutes > 14 * 60) return null;
  const offset = durationOf({ hours, minutes });
  return sign === '-' ? 0 - offset : offset;
}

/** The name of an offset: "UTC", "UTC+08:00", "UTC-03:30". */
export function utcOffsetName(offset: Duration): string {
  if (offset === 0) return 'UTC';
  const minutes = Math.floor(Math.abs(offset) / microsPerMinute);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `UTC${offset < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

/** The id in the zone database that a text from outside stands for; null when there is none. */
export function normalizeTimeZoneName(text: string): string | null {
  const name = cleanTimeZoneText(text);
  const known = zoneNameLike(name) ?? zoneOfWindowsName(name);
  if (known) return known;
  // Some programs put their own prefix before the id, such as "Custom/Asia/Tokyo".
  const parts = name.split('/');
  for (let first = 1; first < parts.length; first++) {
    const rest = zoneNameLike(parts.slice(first).join('/'));
    if (rest) return rest;
  }
  return null;
}

/** The zone text to store for one from outside: an offset name or an id, the text itself when it is unknown. */
export function normalizeTimeZoneId(text: string | null): string | null {
  const trimmed = text?.trim();
  if (!trimmed) return null;
  const offset = parseUtcOffset(trimmed);
  return offset === null ? (normalizeTimeZoneName(trimmed) ?? trimmed) : utcOffsetName(offset);
}
