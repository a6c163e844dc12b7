import { icsLines, unfoldIcsLines } from './content_lines.ts';

/** One date or date-time property as written; a property without a TZID has none. */
export interface IcsDateValue {
  readonly dt: string;
  readonly tzid: string | null;
}

/** The parameters of a property. Quoted values may hold colons. */
const parameters = '(?:;(?:[^":\\r\\n]|"[^"\\r\\n]*")*)?';

/** The first value of a property, or null. */
export function readIcsProperty(block: string, name: string): string | null {
  const pattern = new RegExp(`^${escapeForPattern(name)}${parameters}:([^\\r\\n]*)`, 'im');
  return pattern.exec(unfoldIcsLines(block))?.[1]?.trim() ?? null;
}

/** All values of a property that are not empty, without the quotes that some programs put around them. */
export function readIcsPropertyValues(block: string, name: string): string[] {
  const pattern = new RegExp(`^${escapeForPattern(name)}${parameters}:(.*)$`, 'i');
  return [...icsLines(block)]
    .map(line => pattern.exec(line)?.[1]?.trim() ?? '')
    .filter(value => value !== '')
    .map(value => value.replace(/^"|"$/g, ''));
}

/** What follows the first colon outside quotes. */
export function valueAfterParameters(line: string): string {
  const start = /^[^":]*(?:"[^"\\]*(?:\\.[^"\\]*)*"[^":]*)*:/.exec(line);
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

/** The lines of a component by the name of their property, in upper case. */
export function icsLinesByName(lines: readonly string[]): ReadonlyMap<string, readonly string[]> {
  const byName = new Map<string, string[]>();
  for (const line of lines) {
    const name = line.slice(0, line.search(/[;:]/)).toUpperCase();
    const known = byName.get(name);
    if (known) known.push(line);
    else byName.set(name, [line]);
  }
  return byName;
}

/** A zone without quotes before a date: some programs leave out those that the colon in GMT+08:00 needs. */
const bareZone = /(;TZID=)([^";:]*:[^";:]*)(?=(?:;[^":]*)?:\d{4})/i;

/** The values of a line that holds dates or date-times. */
export function icsDateValues(written: string): readonly IcsDateValue[] {
  const line = written.replace(bareZone, '$1"$2"');
  const tzid = timezoneParameter(line);
  return valueAfterParameters(line)
    .split(',')
    .map(dt => ({ dt: dt.trim(), tzid }));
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
