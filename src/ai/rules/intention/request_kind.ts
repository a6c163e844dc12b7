import type { Sentence, SentenceFacts } from './sentence.ts';

/** A way in which people ask for something. */
export interface RequestKind {
  readonly action: string;
  /** Patterns that the text must have, each of them. */
  readonly says?: RegExp | readonly RegExp[];
  /** A pattern that the text must not have. */
  readonly not?: RegExp;
  /** A pattern that the text must have without its days. */
  readonly rest?: RegExp;
  readonly when?: Partial<SentenceFacts>;
}

export function matchesRequestKind(
  { says = [], not, rest, when = {} }: RequestKind,
  sentence: Sentence,
): boolean {
  const { text } = sentence;
  const facts: Readonly<Record<string, unknown>> = { ...sentence };
  return (
    [says].flat().every(pattern => pattern.test(text)) &&
    !not?.test(text) &&
    (rest?.test(sentence.rest) ?? true) &&
    Object.entries(when).every(([name, value]) => facts[name] === value)
  );
}

/** Joins patterns of which one has to fit, so that they can be written in lines. */
export function anyOf(...words: string[]): RegExp {
  return new RegExp(words.join('|'));
}
