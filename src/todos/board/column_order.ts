import type { TodoBoardColumnSort, TodoBoardGroupBy } from '../../app_state/enumerations.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { BoardColumn } from './board_columns.ts';

/** Sorts columns by title or number of todos. Those that stand for no list or tag come last. */
export function sortBoardColumns(
  columns: readonly BoardColumn[],
  sort: TodoBoardColumnSort,
): readonly BoardColumn[] {
  if (sort === 'manual') return columns;
  const isSortable = ({ entityId, acceptsDrops }: BoardColumn) => entityId !== null && acceptsDrops;
  const compare = (a: BoardColumn, b: BoardColumn) =>
    (sort === 'count' ? b.todos.length - a.todos.length : 0) ||
    compareTexts(a.title.trim(), b.title.trim()) ||
    compareTexts(a.stableKey, b.stableKey);
  return [...columns.filter(isSortable).sort(compare), ...columns.filter(column => !isSortable(column))];
}

/** Puts the named columns first, in this order. */
export function applyTemporaryColumnOrder(
  columns: readonly BoardColumn[],
  keys: readonly string[],
): readonly BoardColumn[] {
  const named = keys.flatMap(key => columns.find(column => column.key === key) ?? []);
  return [...named, ...columns.filter(column => !named.includes(column))];
}

/** Moves the dragged key directly before another one. */
export function moveColumnBefore(
  keys: readonly string[],
  draggedKey: string,
  targetKey: string,
): readonly string[] {
  const others = keys.filter(key => key !== draggedKey);
  const place = others.indexOf(targetKey);
  return place === -1 || others.length === keys.length ? keys : others.toSpliced(place, 0, draggedKey);
}

/** The chosen columns; all of them when none is chosen. */
export function visibleColumns(
  columns: readonly BoardColumn[],
  chosenKeys: ReadonlySet<string>,
): readonly BoardColumn[] {
  const chosen = columns.filter(({ key }) => chosenKeys.has(key));
  return chosen.length > 0 ? chosen : columns;
}

/** Which columns are shown: 全部清单, 工作、个人, 工作等3项. */
export function columnFilterLabel(
  columns: readonly BoardColumn[],
  chosenKeys: ReadonlySet<string>,
  groupBy: TodoBoardGroupBy,
): string {
  const visible = visibleColumns(columns, chosenKeys);
  const [first, second] = visible;
  if (visible.length === columns.length) return groupBy === 'tag' ? '全部标签' : '全部清单';
  if (!second) return first?.title ?? '';
  return visible.length === 2 ? `${first?.title}、${second.title}` : `${first?.title}等${visible.length}项`;
}
