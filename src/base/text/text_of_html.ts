const names =
  'a|b|blockquote|body|br|div|em|font|h[1-6]|head|hr|html|html-blob|i|img|li|o:p|ol|p|pre|span|strong|table|tbody|td|th|thead|tr|u|ul';
const attribute = String.raw`\s+[\w:-]+(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s<>"']+))?`;
const tag = new RegExp(`</?(?:${names})(?:${attribute})*\\s*/?>`, 'i');
const tags = new RegExp(tag, 'gi');
const comments = /<!--[\s\S]*?-->|<(style|head|script)\b[\s\S]*?<\/\1\s*>/gi;
const links = /<a\s[^<>]*?href=(?:"([^"]*)"|'([^']*)')[^<>]*>([\s\S]*?)<\/a\s*>/gi;
const betweenCells = /(?:<\/(?:p|div)\s*>\s*)*<\/t[dh]\s*>\s*(?=<t[dh]\b)/gi;
const lineEnds = /<br\s*\/?>|(?:<\/(?:p|div|li|ol|ul|t[dhr]|tbody|table|h[1-6]|blockquote)\s*>\s*)+/gi;
const entities: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
};

/** The text that a person reads in some HTML. A text without tags stays as it is, also one that says 3<5. */
export function textOfHtml(text: string): string {
  // Nobody writes a plain text with &nbsp; in it.
  if (!tag.test(text) && !text.includes('&nbsp;')) return text;
  return text
    .replace(comments, '')
    .replace(links, (_, quoted: string | undefined, other: string | undefined, words: string) => {
      const address = quoted ?? other ?? '';
      const shown = words.replace(tags, '').trim();
      if (shown === '' || address.includes(shown)) return address.replace(/^mailto:/i, '');
      return /^https?:/i.test(address) ? `${shown}（${address}）` : shown;
    })
    .replace(betweenCells, ' ')
    .replace(lineEnds, '\n')
    .replace(tags, '')
    .replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|(\w+));/gi, (whole, decimal, hex, name) => {
      if (name !== undefined) return entities[name.toLowerCase()] ?? whole;
      return String.fromCodePoint(decimal === undefined ? Number.parseInt(hex, 16) : Number(decimal));
    })
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
