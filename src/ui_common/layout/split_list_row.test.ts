import { expect, test } from 'vitest';
import { splitListRow } from './split_list_row.ts';

const fold = { isSideBySide: true, firstSize: 540, gap: 34 };

test.each([
  ['equal panes', { count: 7, leadingInset: 0, width: 1114 }, 4, [0, 135, 270, 405, 574, 754, 934]],
  [
    'hours before the days',
    { count: 7, leadingInset: 120, width: 1114 },
    3,
    [0, 140, 280, 454, 589, 724, 859],
  ],
  ['two columns', { count: 2, leadingInset: 500, width: 1114 }, 1, [0, 74]],
])('no column lies under a fold: %s', (_, row, firstCount, lefts) => {
  const split = splitListRow(row, fold);
  expect([split?.firstCount, split?.columns.map(({ left }) => left)]).toEqual([firstCount, lefts]);
});

test('a row on one side of a fold is not split', () => {
  const week = { count: 7, leadingInset: 32, width: 540 };
  expect(splitListRow(week, fold)).toBeNull();
  expect(splitListRow({ ...week, width: 1114 }, { ...fold, firstSize: 20 })).toBeNull();
  expect(splitListRow({ ...week, width: 1114 }, { ...fold, isSideBySide: false })).toBeNull();
});
