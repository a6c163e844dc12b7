import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';

/** How many characters are seen also in a narrow window. */
const surelySeen = 20;

/**
 * The text in which something was found, from shortly before that place on. Where nothing was found, the first text
 * that says anything.
 */
export function foundText(texts: readonly (string | null)[], query: string): string {
  const matcher = new KeywordMatcher(query, { splitWords: true });
  const filled = texts.flatMap(text => text?.trim() || []);
  const text = filled.find(each => matcher.findRanges(each).length > 0) ?? filled[0] ?? '';
  const [found] = matcher.findRanges(text);
  return found && found.end > surelySeen ? `…${text.slice(found.start - 8)}` : text;
}

const longestExcerpt = 56;

/** The beginning of a text, in one line. */
export function excerptText(text: string): string {
  const line = text.replace(/\s+/g, ' ').trim();
  if (line.length <= longestExcerpt) return line;
  // The cut may leave half an emoji, which would be drawn as a question mark.
  return `${line.slice(0, longestExcerpt).replace(/[\uD800-\uDBFF]$/, '')}...`;
}
