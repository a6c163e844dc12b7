import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';

/** So much is seen also in a narrow window. */
const surelySeen = 20;

/** The first of the texts in which something was found, from shortly before that; else the first that says anything. */
export function foundText(texts: readonly (string | null)[], query: string): string {
  const matcher = new KeywordMatcher(query, { splitWords: true });
  const filled = texts.flatMap(text => text?.trim() || []);
  const text = filled.find(each => matcher.findRanges(each).length > 0) ?? filled[0] ?? '';
  const [found] = matcher.findRanges(text);
  return found && found.end > surelySeen ? `…${text.slice(found.start - 8)}` : text;
}

const longestExcerpt = 56;

/** In one line. */
export function excerptText(text: string): string {
  const line = text.replace(/\s+/g, ' ').trim();
  if (line.length <= longestExcerpt) return line;
  // Half an emoji would be drawn as a question mark.
  return `${line.slice(0, longestExcerpt).replace(/[\uD800-\uDBFF]$/, '')}...`;
}
