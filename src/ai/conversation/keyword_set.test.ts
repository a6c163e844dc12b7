import { expect, test } from 'vitest';
import { isContextDependent } from './is_context_dependent.ts';
import { buildKeywordSet, relevanceTest } from './keyword_set.ts';

test('Items are found by the words of a request and their pieces', () => {
  const keywords = buildKeywordSet('整理周报PPT');
  expect(keywords.join(' ')).toBe('整理周报ppt ppt 整理周报 整理 理周 周报 整理周 理周报');
  expect(buildKeywordSet('一二三四五六七八九十甲乙')).not.toContain('七八');
  const relevance = relevanceTest(['周报', '季度周报']);
  expect([['周报'], ['本周周报', ''], ['季度周报'], ['买菜'], ['周']].map(relevance)).toEqual([
    10, 2, 8, 0, 0,
  ]);
});

test.each([
  ['那劳动节呢？', true],
  ['那端午呢，最多请1天', true],
  ['这个月有什么安排', false],
  ['这个方案不错', true],
  ['3', true],
  ['10', false],
  ['10点半吧', true],
  ['第3周', true],
  ['明天10点开会', false],
  ['', false],
])('Whether it only makes sense after what was said before: %s', (text, isFollowUp) => {
  expect(isContextDependent(text)).toBe(isFollowUp);
});
