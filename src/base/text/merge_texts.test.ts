/*
 * Merges texts written with | for a line break, so that || leaves a blank line between paragraphs.
 */
import { expect, test } from 'vitest';
import { mergeTexts } from './merge_texts.ts';

// The columns are previous, mine, theirs and merged. Where both wrote at one place, theirs comes
// first: 甲二, then 甲一.
test.each([
  ['a paragraph at each end', '甲||乙', '新||甲||乙', '甲||乙||尾', '新||甲||乙||尾'],
  ['a paragraph here, one deleted there', '甲||乙||丙', '甲||乙||丙||丁', '乙||丙', '乙||丙||丁'],
  ['neighbours, one on each side', '甲|乙|丙', '甲一|乙|丙', '甲|乙二|丙', '甲一|乙二|丙'],
  ['the same line', '甲|乙', '甲一|乙', '甲二|乙', '甲二|甲一|乙'],
  ['both at the end', '甲', '甲||乙', '甲||丙', '甲||丙||乙'],
  ['the same on both', '', '甲|乙', '甲|丙', '甲|丙|乙'],
])('a text was changed here and there: %s', (_, ...texts) => {
  const [previous, mine, theirs, merged] = texts.map(text => text.replaceAll('|', '\n')) as [
    string,
    string,
    string,
    string,
  ];
  expect(mergeTexts({ mine, theirs, previous })).toBe(merged);
});
