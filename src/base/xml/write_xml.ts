/** A whole document around one element, which is given in pieces. */
export function* xmlDocument(pieces: Iterable<string>): Generator<string> {
  yield '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
  yield* pieces;
}

export type XmlAttributes = Readonly<Record<string, string | number | undefined>>;

/** An element with these attributes. `content` is XML: texts in it go through `xmlText`. */
export function xmlTag(name: string, attributes: XmlAttributes = {}, ...content: readonly string[]): string {
  const written = Object.entries(attributes).map(([key, value]) =>
    value === undefined ? '' : ` ${key}="${xmlText(String(value))}"`,
  );
  const start = `<${name}${written.join('')}`;
  return content.length === 0 ? `${start}/>` : `${start}>${content.join('')}</${name}>`;
}

const escapes: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
  // Readers take a bare carriage return for another line break.
  '\r': '&#13;',
};
const unwritable = /[&<>"'\r]|[^\t\n\x20-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;

/**
 * Escapes a text. Control characters, which no document may hold even when escaped, are dropped: they come with texts
 * that are pasted from other programs.
 */
export function xmlText(text: string): string {
  return text.replace(unwritable, character => escapes[character] ?? '');
}
