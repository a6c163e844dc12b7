/*
 * Pins the scores of short texts and the verdicts drawn from them, among them a score of 3 that
 * means Markdown for a task list but not for two headings.
 */
import { expect, test } from 'vitest';
import { detectMarkdownSignals, looksLikeMarkdown } from './markdown_signals.ts';

test.each([
  ['', 0, false],
  ['# 一', 0, false],
  ['# 一\n## 二', 3, false],
  ['- 一\n2) 二', 2, false],
  ['- 一\r\n- 二\r\n> 三\r\n> 四', 4, true],
  ['- [ ] 一', 3, true],
  ['```\n一\n```', 3, true],
  ['| a | b |\n|---|:---|', 3, true],
  ['| a | b |', 0, false],
  ['**一** `二`', 1, false],
])('%j scores %i', (text, score, isMarkdown) => {
  const signals = detectMarkdownSignals(text);
  expect(signals.score).toBe(score);
  expect(looksLikeMarkdown(signals)).toBe(isMarkdown);
});
