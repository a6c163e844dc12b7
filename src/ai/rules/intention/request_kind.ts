import type { Sentence, SentenceFacts } from './sentence.ts';

/** A way in which people ask for something. */
export interface RequestKind {
  readonly action: string;
  /** Found in the text, each of them. */
  readonly says?: RegExp | readonly RegExp[];
  /** Not found there. */
  readonly not?: RegExp;
  /** Found in what is left of the text without its days. */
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

/** One of several, written in lines. */
export function anyOf(...words: string[]): RegExp {
  return new RegExp(words.join('|'));
}
