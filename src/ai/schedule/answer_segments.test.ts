/*
 * Checks how an answer is split into text, charts and buttons, including blocks that are broken,
 * unknown or still being written. The segments are flattened into one string, so a single
 * comparison covers their kind, content and order.
 */
import { expect, test } from 'vitest';
import { type AnswerSegment, answerSegmentsOf } from './answer_segments.ts';

/**
 * Charts appear as their type in angle brackets and buttons as their text in square brackets.
 */
const textOf = (segment: AnswerSegment) => {
  if ('markdown' in segment) return segment.markdown.trim();
  return 'chart' in segment ? `<${segment.chart.type}>` : `[${segment.suggestion.text}]`;
};
const shown = (markdown: string, holds: 'charts' | 'suggestions', isGrowing = false) =>
  answerSegmentsOf({ kind: 'markdown', markdown, holds }, isGrowing).map(textOf).join(' ');

const bar = '```chart\n{"type":"bar"}\n```';

test.each([
  ['在两段文字之间', `前\n${bar}\n后`, '前 <bar> 后'],
  ['不是对象', '```chart\n[1]\n```', '```json\n[1]\n```'],
  ['空的图表和流程图', '```chart\n```\n```mermaid\ngraph\n```', ''],
  ['别的代码', '```json\n{}\n```', '```json\n{}\n```'],
])('%s', (_, answer, expected) => {
  expect(shown(answer, 'charts')).toBe(expected);
});

test('half of a block is not shown while the answer grows', () => {
  // Twenty characters end inside the JSON, before the closing fence, so the whole block is held
  // back.
  expect(shown(`前\n${bar.slice(0, 20)}`, 'charts', true)).toBe('前');
  expect(shown(`前\n${bar}\n后`, 'charts', true)).toBe('前 <bar> 后');
});

test('what is suggested becomes a button in place of its mark', () => {
  const data = (id: string, action: string, rest = {}) => {
    const fields = { suggestion_id: id, action, suggestion: `改${id}`, event_ids: ['a'], ...rest };
    return `\`\`\`json\n${JSON.stringify({ user_data: fields })}\n\`\`\``;
  };
  const mark = (id: number) => `[apply_suggestion:${id}]`;
  const marks = [1, 2, 3, 4, 1].map(mark).join('');
  // Only the first block is usable: the second has an unknown action, the third has a text for its
  // event ids, and mark 4 has no block. Mark 1 stands twice and gives two buttons.
  const blocks = [data('1', 'update'), data('2', 'none'), data('3', 'delete', { event_ids: 'a' })];
  expect(shown(`前${marks}后\n${blocks.join('\n')}`, 'suggestions')).toBe('前 [改1] [改1] 后');
});
