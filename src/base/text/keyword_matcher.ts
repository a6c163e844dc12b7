/** Only the beginning of a long pasted query is searched for: no pattern may be as long as a book. */
const longestQuery = 1000;

/** Finds texts that contain what the user searches for, taken literally and in upper or lower case. */
export class KeywordMatcher {
  /** One for each keyword. Empty for an empty query, which matches everything. */
  readonly patterns: readonly RegExp[];

  constructor(query: string, options: { readonly splitWords?: boolean } = {}) {
    const beginning = query.slice(0, longestQuery);
    const keywords = options.splitWords ? beginning.split(/\s+/) : [beginning];
    this.patterns = keywords
      .filter(keyword => keyword !== '')
      .map(keyword => new RegExp(keyword.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'), 'iu'));
  }

  /** Whether the text contains all keywords. */
  matches(text: string): boolean {
    return this.matchesAny([text]);
  }

  /** Whether each keyword stands in at least one of the texts. */
  matchesAny(texts: readonly string[]): boolean {
    return this.patterns.every(pattern => texts.some(text => pattern.test(text)));
  }

  /** The places of the keywords in the text, in order. Overlapping ones are joined. */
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
