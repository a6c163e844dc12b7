/*
 * Checks the pure functions that sort, move and label board columns. Columns are built from short
 * texts such as "C2 A2", and results are turned back into titles, so that a case reads as one line
 * of names.
 */
import { expect, test } from 'vitest';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { BoardColumn } from './board_columns.ts';
import {
  applyTemporaryColumnOrder,
  columnFilterLabel,
  moveColumnBefore,
  sortBoardColumns,
} from './column_order.ts';

/** Reads "B5": a column and how many todos it has. One that begins with 未 stands for no list. */
function columnsOf(text: string): readonly BoardColumn[] {
  return text.split(' ').map(part => {
    const [title = '', count] = part.split(/(?=\d)/);
    return {
      ...{ key: title, title, color: 0, stableKey: title, reorderable: true, acceptsDrops: true },
      kind: 'list',
      entityId: title.startsWith('未') ? null : title,
      todos: Array.from({ length: Number(count ?? 0) }, () => new TodoItem({})),
      newTodo: { listId: null, tagIds: [] },
    };
  });
}

const names = (columns: readonly BoardColumn[]) => columns.map(({ title }) => title).join(' ');

test.each([
  ['manual', 'C2 未分组9 A2 B5'],
  ['title', 'A2 B5 C2 未分组9'],
  ['count', 'B5 A2 C2 未分组9'],
] as const)('sorted by %s', (sort, expected) => {
  const sorted = sortBoardColumns(columnsOf('C2 未分组9 A2 B5'), sort);
  expect(names(sorted)).toBe(names(columnsOf(expected)));
});

test('a column is dropped before another, and new ones come after', () => {
  const keys = moveColumnBefore(['A', 'B', 'C', 'D'], 'D', 'B');
  expect(keys).toEqual(['A', 'D', 'B', 'C']);
  // An unknown dragged key gives back the very same array, hence toBe.
  expect(moveColumnBefore(keys, 'gone', 'B')).toBe(keys);
  expect(names(applyTemporaryColumnOrder(columnsOf('新 B C D'), keys))).toBe('D B C 新');
});

test.each([
  ['', '全部清单'],
  ['工作', '工作'],
  ['个人 工作', '工作、个人'],
  ['工作 个人 家庭', '工作等3项'],
  ['没有了', '全部清单'],
])('only "%s" is shown: %s', (chosen, label) => {
  // The label follows the order of the columns, not that of choosing. A choice that matches no
  // column counts as none.
  const columns = columnsOf('工作 个人 家庭 健身');
  expect(columnFilterLabel(columns, new Set(chosen.split(' ')), 'list')).toBe(label);
});
