/** Also what would be read as an element, an entity or struck through: it would vanish from the text. */
export function escapeMarkdown(text: string): string {
  return text.replace(/[\\*_[\]`|]|~(?=~)|(?<=~)~|<(?=[a-z/!?])|&(?=#?\w+;)/gi, '\\$&');
}

/** Keeps a line that only looks like a heading, an item or a rule what it is. "> " is how notes write quotes. */
export function escapeLineStarts(text: string): string {
  return text
    .replace(/^(?:#(?=#{0,5}(?:\s|$))|[-+](?=\s|$)|-(?=[- ]*$)|=(?==*\s*$)|>(?![> ]))/gm, '\\$&')
    .replace(/^(\d{1,9})(?=[.)](?:\s|$))/gm, '$1\\');
}

/** Blanks at the ends stand outside the markers, where Markdown wants them and the words stay apart. */
export function markText(text: string, marker: string): string {
  return aroundWords(text, words => marker + words + marker);
}

export function markdownLink(label: string, address: string, isBare: boolean): string {
  return aroundWords(label, words => {
    if (!isBare) return `[${words}](${/[\s()<>]/.test(address) ? `<${address}>` : address})`;
    const hasMarkup = /[*`~]|[^\p{L}\p{N}]_|_[^\p{L}\p{N}]/u.test(address);
    return hasMarkup ? `<${address}>` : address;
  });
}

export function aroundWords(text: string, wrap: (words: string) => string): string {
  const words = text.trim();
  if (words === '') return text;
  const start = text.indexOf(words);
  return text.slice(0, start) + wrap(words) + text.slice(start + words.length);
}
