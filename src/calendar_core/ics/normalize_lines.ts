import { unfoldIcsLines } from './content_lines.ts';

const uidParameters = /^(?:[^":]|"[^"]*")*:/;

export interface NormalizeOptions {
  /** Keeps the alarms of events; without them their properties are never taken for the event's. */
  keepAlarms?: boolean;
  /** The text is the inside of a VEVENT. */
  bareEvent?: boolean;
}

/**
 * Gives the unfolded lines with names in upper case and UIDs without parameters. Leaves out what is nested where it
 * does not belong: anything but alarms in an event, anything at all in an alarm. Lazy, since a caller may stop early
 * in a large calendar.
 */
export function* normalizeIcsLines(
  text: string,
  { keepAlarms = true, bareEvent = false }: NormalizeOptions = {},
): Generator<string> {
  const open = bareEvent ? ['VEVENT'] : [];
  let skippedDepth = 0;
  for (const line of unfoldIcsLines(text).split(/\r\n|\n|\r/)) {
    const nameEnd = line.search(/[;:]/);
    const name = line.slice(0, nameEnd).toUpperCase();
    const isBoundary = (name === 'BEGIN' || name === 'END') && line[nameEnd] === ':';
    if (skippedDepth > 0) {
      if (isBoundary) skippedDepth += name === 'BEGIN' ? 1 : -1;
    } else if (nameEnd < 0) {
      yield line;
    } else if (isBoundary) {
      const component = line
        .slice(nameEnd + 1)
        .trim()
        .toUpperCase();
      if (name === 'BEGIN') {
        const parent = open.at(-1);
        if (parent === 'VALARM' || (parent === 'VEVENT' && !(keepAlarms && component === 'VALARM'))) {
          skippedDepth = 1;
          continue;
        }
        open.push(component);
      } else if (open.at(-1) === component) {
        open.pop();
      }
      yield `${name}:${component}`;
    } else if (name === 'UID' && line[nameEnd] === ';') {
      const parameters = uidParameters.exec(line);
      if (parameters) yield `UID:${line.slice(parameters[0].length)}`;
    } else {
      yield name + line.slice(nameEnd);
    }
  }
}
