/** Joins lines that were folded: a line break followed by one blank or tab. */
export function unfoldIcsLines(text: string): string {
  return text.replace(/\r?\n[ \t]/g, '');
}

/** The blocks of one component, the outermost only, each from its BEGIN to its END line with a final line break. */
export function splitIcsComponents(text: string, component: string): string[] {
  const begin = `BEGIN:${component.toUpperCase()}`;
  const blocks: string[] = [];
  let block: string[] = [];
  let depth = 0;
  for (const line of unfoldIcsLines(text).split(/\r?\n/)) {
    const marker = line.trim().toUpperCase();
    if (depth === 0 && marker !== begin) continue;
    block.push(line);
    if (marker.startsWith('BEGIN:')) depth++;
    if (marker.startsWith('END:')) depth--;
    if (depth === 0) {
      blocks.push(`${block.join('\r\n')}\r\n`);
      block = [];
    }
  }
  return blocks;
}

/**
 * For damaged files: joins folded lines across blank ones and drops empty lines. Not interchangeable with
 * `unfoldIcsLines`, which keeps what it is given.
 */
export function looseIcsLines(text: string): string[] {
  // A run of line breaks is tried from its start only: a damaged file may have very long ones.
  return text
    .replace(/(?<![\r\n])[\r\n]+[ \t]/g, '')
    .split(/[\r\n]+/)
    .map(line => line.trimEnd());
}

/** The blocks of one component at any depth. A block ends at its own END line, whatever component that names. */
export function icsComponentBlocks(text: string, component: string): string[] {
  const begin = `BEGIN:${component.toUpperCase()}`;
  const blocks: string[] = [];
  let block: string[] = [];
  let depth = 0;
  for (const line of looseIcsLines(text)) {
    const marker = line.trim().toUpperCase();
    if (marker === begin) {
      block = [line];
      depth = 1;
      continue;
    }
    if (depth === 0) continue;
    block.push(line);
    if (marker.startsWith('BEGIN:')) depth++;
    if (marker.startsWith('END:')) depth--;
    if (depth === 0) blocks.push(block.join('\r\n'));
  }
  return blocks;
}

/** The X-WR-TIMEZONE lines of the calendar itself, not of what it contains. */
export function calendarTimezoneLines(text: string): string[] {
  const lines: string[] = [];
  let depth = 0;
  for (const line of looseIcsLines(text)) {
    const marker = line.trim().toUpperCase();
    if (marker === 'BEGIN:VCALENDAR') depth = 1;
    else if (marker === 'END:VCALENDAR') break;
    else if (marker.startsWith('BEGIN:')) depth++;
    else if (marker.startsWith('END:')) depth--;
    else if (depth === 1 && marker.startsWith('X-WR-TIMEZONE')) lines.push(line);
  }
  return lines;
}
