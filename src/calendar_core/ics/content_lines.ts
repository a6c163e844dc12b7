/** Joins lines that were folded: a line break followed by one blank or tab. */
export function unfoldIcsLines(text: string): string {
  return text.replace(/\r?\n[ \t]/g, '');
}

/**
 * The lines of a file, one after the other. For damaged ones: joins folded lines across blank ones and drops empty
 * lines. Not interchangeable with `unfoldIcsLines`, which keeps what it is given.
 */
export function* icsLines(text: string): Generator<string, void> {
  let line = '';
  for (const [part] of text.matchAll(/[^\r\n]+/g)) {
    if (part.startsWith(' ') || part.startsWith('\t')) {
      line += part.slice(1);
    } else {
      if (line !== '') yield line;
      line = part;
    }
  }
  if (line !== '') yield line;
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
