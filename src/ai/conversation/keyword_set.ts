const mostKeywords = 18;
const mostStarts = 6;

/** The words by which a request may name its items, and pieces of its Chinese ones. */
export function buildKeywordSet(text: string): readonly string[] {
  const whole = text.trim().toLowerCase();
  const words = whole.match(/[a-z0-9_]{2,}/g) ?? [];
  const runs = text.match(/[\u4e00-\u9fff]{2,}/g) ?? [];
  const found = new Set([whole, ...words, ...runs.flatMap(piecesOf)]);
  return [...found].filter(({ length }) => length >= 2).slice(0, mostKeywords);
}

function piecesOf(run: string): readonly string[] {
  const pieces = [2, 3, 4].flatMap(length =>
    Array.from({ length: Math.min(run.length - length + 1, mostStarts) }, (_, start) =>
      run.slice(start, start + length),
    ),
  );
  return run.length <= 4 ? [run, ...pieces] : pieces;
}

/** Scores how well texts fit the keywords. A text that many items share is looked at once. */
export function relevanceTest(keywords: readonly string[]): (fields: readonly string[]) => number {
  const known = new Map<string, number>();
  const scoreOf = (text: string): number => {
    const field = text.trim().toLowerCase();
    if (field === '') return 0;
    return keywords.reduce((sum, keyword) => {
      if (field === keyword) return sum + 6;
      // A text may also be part of a keyword, unless it is a single character: 次 and 步 are units, and in many questions
      // by chance.
      const isNear = field.includes(keyword) || (field.length > 1 && keyword.includes(field));
      return isNear ? sum + (keyword.length < 4 ? 2 : 4) : sum;
    }, 0);
  };
  return fields => {
    let sum = 0;
    for (const field of fields) {
      const score = known.get(field) ?? scoreOf(field);
      known.set(field, score);
      sum += score;
    }
    return sum;
  };
}
