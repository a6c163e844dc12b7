/** What a pattern found, by the names of its groups. A group that took no part is missing. */
export type Groups = Readonly<Record<string, string | undefined>>;

export interface PatternRule<Value, Context> {
  readonly pattern: RegExp;
  /** Makes a value of what the pattern found. Null when the words make none; the next rule is then tried. */
  readonly read: (groups: Groups, context: Context) => Value | null;
}

export interface Found<Value> {
  readonly value: Value;
  readonly end: number;
}

export function rule<Value, Context>(
  pattern: string,
  read: PatternRule<Value, Context>['read'],
): PatternRule<Value, Context> {
  return { pattern: stickyPattern(pattern), read };
}

export function stickyPattern(pattern: string): RegExp {
  return new RegExp(pattern, 'y');
}

/** The groups of a sticky pattern at this very place. */
export function matchAt(pattern: RegExp, text: string, at: number): Found<Groups> | null {
  pattern.lastIndex = at;
  const match = pattern.exec(text);
  return match && { value: match.groups ?? {}, end: pattern.lastIndex };
}

/** What the first rule that fits makes of the words at this place. */
export function readAt<Value, Context>(
  rules: readonly PatternRule<Value, Context>[],
  text: string,
  at: number,
  context: Context,
): Found<Value> | null {
  for (const { pattern, read } of rules) {
    const match = matchAt(pattern, text, at);
    const value = match && read(match.value, context);
    if (match && value !== null) return { value, end: match.end };
  }
  return null;
}
