/** Of a pasted text only the beginning is searched for: no pattern may be as long as a book. */
const longestQuery = 1000;

/** Finds what the user searches for, taken literally and whatever the case. */
export class KeywordMatcher {
  /** None for an empty query, which matches everything. */
  readonly patterns: readonly RegExp[];

  constructor(query: string, options: { readonly splitWords?: boolean } = {}) {
    const beginning = query.slice(0, longestQuery);
    const keywords = options.splitWords ? beginning.split(/\s+/) : [beginning];
    this.patterns = keywords
      .filter(keyword => keyword !== '')
      .map(keyword => new RegExp(keyword.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'), 'iu'));
  }

  /** Whether all keywords stand in the text. */
  matches(text: string): boolean {
    return this.matchesAny([text]);
  }

  /** Whether each keyword stands in one of the texts. */
  matchesAny(texts: readonly string[]): boolean {
    return this.patterns.every(pattern => texts.some(text => pattern.test(text)));
  }

  /** Where the keywords stand, in order; where they overlap, as one range. */
  findRanges(text: string): TextRange[] {
    const found = this.patterns
      .flatMap(pattern => [...text.matchAll(new RegExp(pattern, 'giu'))])
      .map(match => ({ start: match.index, end: match.index + match[0].length }))
      .sort((a, b) => a.start - b.start);
    const ranges: TextRange[] = [];
    for (const range of found) {
      const last = ranges.at(-1);
      if (last && range.start < last.end) last.end = Math.max(last.end, range.end);
      else ranges.push(range);
    }
    return ranges;
  }
}

interface TextRange {
  start: number;
  end: number;
}
