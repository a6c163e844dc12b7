import { looseIcsLines, unfoldIcsLines } from './content_lines.ts';
import { normalizeIcsLines } from './normalize_lines.ts';

/** One date or date-time property as written; a property without a TZID has none. */
export interface IcsDateValue {
  readonly dt: string;
  readonly tzid: string | null;
}

/** Quoted values may hold colons. */
const parameters = '(?:;(?:[^":\\r\\n]|"[^"\\r\\n]*")*)?';

/** The first value of a property, or null. */
export function readIcsProperty(block: string, name: string): string | null {
  const pattern = new RegExp(`^${escapeForPattern(name)}${parameters}:([^\\r\\n]*)`, 'im');
  return pattern.exec(unfoldIcsLines(block))?.[1]?.trim() ?? null;
}

/** All values of a property that are not empty, without the quotes that some programs put around them. */
export function readIcsPropertyValues(block: string, name: string): string[] {
  const pattern = new RegExp(`^${escapeForPattern(name)}${parameters}:(.*)$`, 'i');
  return looseIcsLines(block)
    .map(line => pattern.exec(line)?.[1]?.trim() ?? '')
    .filter(value => value !== '')
    .map(value => value.replace(/^"|"$/g, ''));
}

/** What follows the first colon outside quotes. */
export function valueAfterParameters(line: string): string {
  const start = /^(?:[^":]|"(?:[^"\\]|\\.)*")*:/.exec(line);
  return start ? line.slice(start[0].length).trim() : '';
}

/** The TZID of the first such property, "UTC" for a value in UTC, or null. */
export function icsPropertyTimezone(block: string, name: string): string | null {
  const start = new RegExp(`^${escapeForPattern(name)}[;:]`, 'i');
  const line = unfoldIcsLines(block)
    .split(/\r?\n/)
    .find(candidate => start.test(candidate));
  if (line === undefined) return null;
  return timezoneParameter(line) ?? (line.trimEnd().endsWith('Z') ? 'UTC' : null);
}

/** The RECURRENCE-ID of an event, or null. */
export function readRecurrenceIdValue(event: string): IcsDateValue | null {
  if (!/RECURRENCE-ID/i.test(event)) return null;
  for (const line of normalizeIcsLines(event, { keepAlarms: false })) {
    const dt = /^RECURRENCE-ID[;:]/.test(line) ? valueAfterParameters(line) : '';
    if (dt !== '') return { dt, tzid: timezoneParameter(line) };
  }
  return null;
}

function timezoneParameter(line: string): string | null {
  const match = /;TZID=(?:"([^"]*)"|([^;:\r\n]+))/i.exec(line);
  const characters: Record<string, string> = { '^n': '\n', '^^': '^', "^'": '"' };
  const text = match?.[1] ?? match?.[2];
  return text?.replace(/\^[n^']/g, escaped => characters[escaped] ?? escaped).trim() ?? null;
}

function escapeForPattern(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
