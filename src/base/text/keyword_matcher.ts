/** Finds what the user searches for, taken literally and whatever the case. */
export class KeywordMatcher {
  /** None for an empty query, which matches everything. */
  readonly patterns: readonly RegExp[];

  constructor(query: string, options: { readonly splitWords?: boolean } = {}) {
    const keywords = options.splitWords ? query.split(/\s+/) : [query];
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
}
