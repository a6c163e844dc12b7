/*
 * Runs queries through KeywordMatcher, whole or split into words, and checks both the yes or no
 * answers and the places found.
 */
import { expect, test } from 'vitest';
import { KeywordMatcher } from './keyword_matcher.ts';

test('takes a query literally, whatever its case', () => {
  const matcher = new KeywordMatcher('a.b (C)');
  expect(matcher.matches('see A.B (c)')).toBe(true);
  expect(matcher.matches('see axb (c)')).toBe(false);
});

// The pasted text has 140,000 characters, but the pattern is built from the first 1000.
test('of a pasted text the beginning is searched for', () => {
  const pasted = '一页会议记录，'.repeat(20_000);
  expect(new KeywordMatcher(pasted).matches(`见${pasted}`)).toBe(true);
});

test('wants every word, each in any of the texts', () => {
  const matcher = new KeywordMatcher('  周会  Anna ', { splitWords: true });
  expect(matcher.matchesAny(['项目周会', 'anna'])).toBe(true);
  expect(matcher.matchesAny(['项目周会', 'Bert'])).toBe(false);
  expect(new KeywordMatcher('').matches('anything')).toBe(true);
});

test('finds where the keywords stand, overlapping ones as one', () => {
  const found = (query: string, text: string) =>
    new KeywordMatcher(query, { splitWords: true })
      .findRanges(text)
      .map(({ start, end }) => text.slice(start, end));
  // bc is found at 1 to 3 and ab at 0 to 2; sorted by start they overlap and join to 0 to 3.
  expect(found('bc ab', 'abcd Ab')).toEqual(['abc', 'Ab']);
  expect(found('会议', '周会')).toEqual([]);
});
