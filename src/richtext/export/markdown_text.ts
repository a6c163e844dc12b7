/** Escapes what Markdown would read as markup, also elements, entities and "~~": these would vanish from the text. */
export function escapeMarkdown(text: string): string {
  return text.replace(/[\\*_[\]`|]|~(?=~)|(?<=~)~|<(?=[a-z/!?])|&(?=#?\w+;)/gi, '\\$&');
}

/**
 * Escapes the start of lines that only look like a heading, an item or a rule. "> " stays: notes write quotes with it.
 */
export function escapeLineStarts(text: string): string {
  return text
    .replace(/^(?:#(?=#{0,5}(?:\s|$))|[-+](?=\s|$)|-(?=[- ]*$)|=(?==*\s*$)|>(?![> ]))/gm, '\\$&')
    .replace(/^(\d{1,9})(?=[.)](?:\s|$))/gm, '$1\\');
}

const wordCharacter = /[\p{L}\p{N}]/u;
const chinese = /[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Hang}]/u;

/**
 * Whether Markdown reads the markers of these words as markers. It takes them for asterisks where they touch other
 * markers, and where they stand between a letter and a punctuation mark; there an HTML tag has to do.
 */
export function markersFit(before: string, marked: string, after: string): boolean {
  const [opening = ''] = /^(?:\*+|~+)/.exec(marked) ?? [];
  const [closing = ''] = /(?:\*+|~+)$/.exec(marked.slice(-8)) ?? [];
  const fits = (outside: string, inside: string) =>
    !/[*~]/.test(outside) &&
    (wordCharacter.test(inside) || !wordCharacter.test(outside) || chinese.test(outside));
  return (
    (opening === '' || fits(before.slice(-1), marked.charAt(opening.length))) &&
    (closing === '' ||
      fits(after.replace(/^[*~]+/, '').charAt(0), marked.charAt(marked.length - closing.length - 1)))
  );
}

export function markdownLink(label: string, address: string, isBare: boolean): string {
  return aroundWords(label, words => {
    if (!isBare) return `[${words}](${/[\s()<>]/.test(address) ? `<${address}>` : address})`;
    const hasMarkup = /[*`~]|[^\p{L}\p{N}]_|_[^\p{L}\p{N}]/u.test(address);
    return hasMarkup ? `<${address}>` : address;
  });
}

/** Wraps the words of a text. Blanks at the ends stay outside, where Markdown wants them and the words stay apart. */
export function aroundWords(text: string, wrap: (words: string) => string): string {
  const words = text.trim();
  if (words === '') return text;
  const start = text.indexOf(words);
  return text.slice(0, start) + wrap(words) + text.slice(start + words.length);
}
