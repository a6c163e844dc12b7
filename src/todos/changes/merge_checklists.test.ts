/*
 * Merges small checklists written as text and compares contents, ticks and order with the expected
 * result. Times are not compared.
 */
import { expect, test } from 'vitest';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { mergeChecklists } from './merge_checklists.ts';

const listOf = (text: string) => ({
  checklist: text
    .split(' ')
    .filter(Boolean)
    .map(
      entry => new TodoChecklistItem({ content: entry.replace('✓', ''), isCompleted: entry.endsWith('✓') }),
    ),
});

// After the name come the list as opened, as edited here, as stored meanwhile, and the merged one.
// With 牛乃 corrected to 牛奶 here and ticked there, the text is taken from here and the tick from
// there: 牛奶✓. If it was deleted there instead, the corrected entry counts as new and comes after
// 蛋.
test.each([
  [
    'equal ones, and each adds another',
    '俯卧撑 俯卧撑',
    '俯卧撑 俯卧撑 跑步',
    '俯卧撑 俯卧撑 拉伸',
    '俯卧撑 俯卧撑 拉伸 跑步',
  ],
  ['equal ones, and each ticks another', '蹲 蹲 蹲', '蹲✓ 蹲 蹲', '蹲 蹲✓ 蹲', '蹲✓ 蹲✓ 蹲'],
  ['equal ones, of which both are deleted', '蹲 蹲 跑', '跑', '蹲 蹲✓ 跑', '跑'],
  ['corrected here, ticked there', '牛乃 蛋', '牛奶 蛋', '牛乃✓ 蛋', '牛奶✓ 蛋'],
  ['ticked here, corrected there', '牛乃 蛋', '牛乃✓ 蛋', '牛奶 蛋', '牛奶✓ 蛋'],
  ['corrected here, deleted there', '牛乃 蛋', '牛奶 蛋', '蛋', '蛋 牛奶'],
  ['deleted here, corrected there', '牛乃 蛋', '蛋', '牛奶 蛋', '牛奶 蛋'],
  [
    'corrected here, deleted there, where a later one is corrected',
    '奶 蛋 葱 盐',
    '奶1 蛋 葱 盐',
    '蛋 葱2 盐',
    '蛋 葱2 盐 奶1',
  ],
  [
    'corrected here, deleted there with the next one corrected',
    '奶 蛋 葱 盐',
    '奶 蛋1 葱 盐',
    '奶 葱2 盐',
    '奶 葱2 盐 蛋1',
  ],
  ['the same one added on both', '葱', '葱 盐', '葱 盐✓', '葱 盐✓'],
  ['moved here, ticked there', '一 二 三', '三 一 二', '一 二✓ 三', '三 一 二✓'],
  ['moved here, another added there', '一 二 三', '三 一 二', '一 二 三 四', '三 一 二 四'],
])('%s', (_, opened, edited, stored, merged) => {
  // The arguments go in another order than the columns: stored, edited, opened.
  const entries = mergeChecklists(listOf(stored), listOf(edited), listOf(opened));
  const shown = entries.map(({ content, isCompleted }) => `${content}${isCompleted ? '✓' : ''}`);
  expect(shown.join(' ')).toBe(merged);
});
