/** The most octets of a line, its break not counted. */
const lineLength = 75;

/** Characters that no calendar file may hold; a tab is allowed. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: to leave them out
const controlCharacters = /[\u0000-\u0008\u000A-\u001F\u007F]/g;

/**
 * Adds a line in pieces that are short enough, never cut inside a character, each later one after a blank. Since control
 * characters are left out, none of them begins a line of its own.
 */
export function writeFoldedLine(lines: string[], line: string): void {
  const text = line.replace(controlCharacters, '');
  let blank = '';
  let begin = 0;
  let octets = 0;
  for (let index = 0; index < text.length; index++) {
    const size = utf8Length(text.charCodeAt(index));
    if (octets + size > lineLength) {
      lines.push(blank + text.slice(begin, index));
      blank = ' ';
      begin = index;
      octets = 1;
    }
    octets += size;
  }
  lines.push(blank + text.slice(begin));
}

/** How many octets a code unit takes. Of two that are one character, the first one counts for both. */
function utf8Length(codeUnit: number): number {
  if (codeUnit < 0x80) return 1;
  if (codeUnit < 0x800) return 2;
  if (codeUnit < 0xd800 || codeUnit > 0xdfff) return 3;
  return codeUnit < 0xdc00 ? 4 : 0;
}
