/** How far a level is indented, in pixels. */
export const indentWidth = 42;

/**
 * The slash is here for escapeStrictly alone: the pattern of escapeNoteHtml does not match it, so
 * addresses escaped there keep their slashes.
 */
const escapes: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '/': '&#47;',
};

/**
 * Expects text that is not escaped yet, since "&lt;" would become "&amp;lt;".
 */
export function escapeNoteHtml(text: string): string {
  return text.replace(/[&<>"']/g, character => escapes[character] ?? character);
}

/** Escapes text from outside, and addresses of pictures. */
export function escapeStrictly(text: string): string {
  return text.replace(/[&<>"'/]/g, character => escapes[character] ?? character);
}

const namedEntities = new Map([
  ['nbsp', '\u00a0'],
  ['lt', '<'],
  ['gt', '>'],
  ['amp', '&'],
  ['quot', '"'],
  ['apos', "'"],
]);

/** Decodes the entities that notes are written with. Anything else stays as it stands. */
export function decodeHtmlEntities(text: string): string {
  if (!text.includes('&')) return text;
  // One pass only, so what comes out is not decoded again: "&amp;lt;" gives "&lt;", not "<".
  return text.replace(
    /&(?:#[xX]([\da-fA-F]+)|#(\d+)|([a-zA-Z]+));/g,
    (written: string, hex?: string, decimal?: string, name?: string) => {
      if (name !== undefined) return namedEntities.get(name) ?? written;
      const code = hex === undefined ? Number(decimal) : Number.parseInt(hex, 16);
      // String.fromCodePoint throws above 0x10ffff. Such numbers, zero and lone surrogates stay as
      // written.
      const isCharacter = code >= 1 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
      return isCharacter ? String.fromCodePoint(code) : written;
    },
  );
}

/** The declarations of a style attribute, names in lower case. */
export function parseStyleDeclarations(style: string): ReadonlyMap<string, string> {
  const declarations = new Map<string, string>();
  if (style === '') return declarations;
  // Decoding must come before the split: the semicolon that ends "&quot;" would otherwise cut a
  // declaration in two.
  for (const part of decodeHtmlEntities(style).split(';')) {
    const colon = part.indexOf(':');
    // Skips parts with no colon (-1) or with nothing before it (0), such as the empty one after a
    // last semicolon.
    if (colon < 1) continue;
    const name = part.slice(0, colon).trim().toLowerCase();
    const value = part.slice(colon + 1).trim();
    const held = declarations.get(name);
    // Styles often declare underline and line-through one after the other.
    const adds = name === 'text-decoration' && held !== undefined && held !== 'none' && value !== 'none';
    // A later declaration replaces an earlier one, but "underline" followed by "line-through" is
    // held as "underline line-through".
    declarations.set(name, adds ? `${held} ${value}` : value);
  }
  return declarations;
}

export interface TextMarks {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: boolean;
  readonly strike: boolean;
}

/**
 * Looks names up in lower case, as parseStyleDeclarations stores them, and ignores case in values.
 * A decoration may hold several words, so it is searched rather than compared.
 */
export function marksOfStyle(declarations: ReadonlyMap<string, string>): TextMarks {
  const value = (name: string) => (declarations.get(name) ?? '').toLowerCase();
  const decoration = `${value('text-decoration')} ${value('text-decoration-line')}`;
  return {
    bold: ['bold', '700', '800', '900'].includes(value('font-weight')),
    italic: value('font-style') === 'italic',
    underline: decoration.includes('underline'),
    strike: decoration.includes('line-through'),
  };
}
