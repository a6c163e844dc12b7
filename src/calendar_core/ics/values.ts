import { Month, Weekday } from '../../app_state/enumerations.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type Duration, durationOf, microsPerSecond } from '../../base/time/duration.ts';

// A date or a time without "Z" is a wall reading. Fields outside their range carry over, but for `parseIcsDateTime`.

const dateTimePattern = /^(\d{4})(\d{2})(\d{2})T(\d{2})(\d{2})(\d{2})(Z?)$/;

/** Undoes the escapes of a TEXT value in one pass, so that an escaped backslash before an "n" stays one. */
export function unescapeIcsText(text: string): string {
  return text.replace(/\\([nN;,\\])/g, (_, escaped: string) => (/n/i.test(escaped) ? '\n' : escaped));
}

/** Escapes a TEXT value. Every line break becomes the same one, so that none is left to begin a line of the file. */
export function escapeIcsText(text: string): string {
  return text.replace(/[\\;,]/g, '\\$&').replace(/\r\n?|\n/g, '\\n');
}

export function parseIcsDate(text: string): DateTime | null {
  return /^\d{8}$/.test(text.trim()) ? parseIcsDatePrefix(text) : null;
}

/** Reads a date from the first eight digits, whatever follows. */
export function parseIcsDatePrefix(text: string): DateTime | null {
  const match = /^(\d{4})(\d{2})(\d{2})/.exec(text.trim());
  return match && DateTime.wall(Number(match[1]), Number(match[2]), Number(match[3]));
}

/** Reads a date or a date-time. */
export function parseIcsUntil(text: string): DateTime | null {
  return parseIcsDate(text) ?? parseIcsTriggerDateTime(text);
}

export function parseIcsTriggerDateTime(text: string): DateTime | null {
  const match = dateTimePattern.exec(text.trim());
  if (!match) return null;
  const [year = 0, month, day, hour, minute, second] = match.slice(1, 7).map(Number);
  const make = match[7] === 'Z' ? DateTime.utc : DateTime.wall;
  return make(year, month, day, hour, minute, second);
}

/** Reads the clock fields as UTC whether or not a "Z" follows. Refuses fields that no clock shows. */
export function parseIcsDateTime(text: string): DateTime {
  const match = dateTimePattern.exec(text.trim());
  if (!match) throw new FormatError('Invalid VTIMEZONE clock', text);
  const [year = 0, month, day, hour, minute, second = 0] = match.slice(1, 7).map(Number);
  // Clocks here know no leap second.
  const value = DateTime.utc(year, month, day, hour, minute, second === 60 ? 59 : second);
  const isKept =
    value.month === month &&
    value.day === day &&
    value.hour === hour &&
    value.minute === minute &&
    second <= 60;
  if (!isKept) throw new FormatError('Invalid VTIMEZONE date', text);
  return value;
}

/** Writes the fields that the value shows as "yyyyMMddTHHmmss". */
export function formatIcsDateTime(value: DateTime): string {
  const digits = (field: number, length: number) => String(field).padStart(length, '0');
  const date = [digits(value.year, 4), digits(value.month, 2), digits(value.day, 2)];
  const time = [value.hour, value.minute, value.second].map(field => digits(field, 2));
  return `${date.join('')}T${time.join('')}`;
}

export function parseIcsUtcOffset(text: string): Duration {
  const [, sign, ...fields] = /^([+-])(\d{2})(\d{2})(\d{2})?$/.exec(text) ?? [];
  const [hours = 0, minutes = 0, seconds = 0] = fields.map(field => Number(field ?? 0));
  if (!sign || hours > 23 || minutes > 59 || seconds > 59) throw new FormatError('Invalid UTC-OFFSET', text);
  const offset = durationOf({ hours, minutes, seconds });
  return sign === '-' ? 0 - offset : offset;
}

/** Writes an offset as "+0800", or as "+080543" where a zone counts seconds. */
export function formatIcsUtcOffset(offset: Duration): string {
  const [hours, minutes, seconds] = clockParts(offset).map(part => String(part).padStart(2, '0'));
  return `${offset < 0 ? '-' : '+'}${hours}${minutes}${seconds === '00' ? '' : seconds}`;
}

/** Reads a duration. A day counts 24 hours here; the format knows no other. */
export function parseIcsDuration(text: string): Duration | null {
  const pattern = /^([+-])?P(?:(\d+)W)?(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/;
  const match = pattern.exec(text.trim().toUpperCase());
  if (!match) return null;
  const [weeks = 0, days = 0, hours = 0, minutes = 0, seconds = 0] = match
    .slice(2)
    .map(field => Number(field ?? 0));
  const duration = durationOf({ hours: (weeks * 7 + days) * 24 + hours, minutes, seconds });
  return match[1] === '-' ? 0 - duration : duration;
}

/** Writes a duration as "PT1H30M", days as hours. */
export function formatIcsDuration(duration: Duration): string {
  const [hours, minutes, seconds] = clockParts(duration);
  const text = `${hours ? `${hours}H` : ''}${minutes ? `${minutes}M` : ''}${seconds ? `${seconds}S` : ''}`;
  return `${duration < 0 ? '-' : ''}PT${text || '0M'}`;
}

/** The hours, minutes and seconds of a duration, without its sign. */
function clockParts(duration: Duration): [hours: number, minutes: number, seconds: number] {
  const seconds = Math.floor(Math.abs(duration) / microsPerSecond);
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
}

export function parseIcsWeekday(text: string): Weekday | null {
  return Weekday.read(text.toLowerCase());
}

export function parseIcsMonth(text: string): Month | null {
  return /^\s*\d+\s*$/.test(text) ? Month.read(Number(text) - 1) : null;
}
