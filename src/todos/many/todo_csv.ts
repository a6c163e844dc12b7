import type { TodoPriority } from '../../app_state/enumerations.ts';
import { parseCsvDateTime } from '../../base/csv/csv_date.ts';
import { csvTextField, readCsvText } from '../../base/csv/csv_field.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { parseCsv } from '../../base/csv/parse_csv.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { listIdOf } from '../store/group_todos.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import { inboxListId } from '../store/todo_list.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';

/** The lists and tags that there are. A file knows them by their names. */
export interface TodoLabels {
  readonly accounts: Pick<TodoAccountStore, 'allTodoLists' | 'findTodoList'>;
  readonly tags: Pick<TodoTagManager, 'tags' | 'findTag'>;
}

/** Headings of the columns, in the order of the file. */
const headers = {
  title: '待办',
  priority: '优先级',
  dueDate: '截止日期',
  allDay: '全天',
  list: '清单',
  tags: '标签',
  star: '星标',
  completed: '已完成',
  description: '备注',
} as const;

type Column = keyof typeof headers;
type TodoCells = Readonly<Record<Column, string>>;

const columns = Object.keys(headers) as readonly Column[];
const otherColumns = ['priority', 'list', 'tags', 'star', 'completed', 'description'] as const;
const priorityTexts: Readonly<Record<TodoPriority, string>> = {
  none: '无',
  low: '低',
  medium: '中',
  high: '高',
};
const yesNo = (value: boolean) => (value ? '是' : '否');

export class TodoCsvFormatError extends CsvImportError {
  constructor() {
    super('缺少必要的列：待办/title，无法导入。');
  }
}

/** Writes todos as CSV. The text begins with the mark by which spreadsheets know UTF-8. */
export function buildTodoCsv(todos: readonly TodoItem[], labels: TodoLabels): string {
  const rows = [headers, ...todos.map(todo => todoCells(todo, labels))];
  return `\ufeff${rows.map(row => columns.map(column => csvTextField(row[column])).join(',')).join('\r\n')}`;
}

/** The cells of a todo. Times are those of the device, since a file has no zone. */
export function todoCells(todo: TodoItem, { accounts, tags }: TodoLabels): TodoCells {
  const start = todo.deviceStart();
  return {
    title: todo.title,
    priority: priorityTexts[todo.priority],
    dueDate: start ? start.formatDateKey() + (todo.allDay ? '' : ` ${clockText(start)}`) : '',
    allDay: yesNo(todo.allDay),
    list: accounts.findTodoList(listIdOf(todo))?.name ?? '',
    tags: todo.tagIds.flatMap(id => tags.findTag(id)?.name || []).join(';'),
    star: yesNo(todo.star),
    completed: yesNo(todo.isCompleted),
    description: todo.description ?? '',
  };
}

export interface ReadTodo {
  readonly todo: TodoItem;
  /**
   * What the row of the todo says, in whatever form a spreadsheet has saved it, and whichever lists and tags there are.
   */
  readonly source: string;
}

interface ReadTodos {
  readonly read: readonly ReadTodo[];
  /** Names of lists and tags that do not exist here. They are not created. */
  readonly missing: readonly string[];
}

/** Reads the todos of a file, also of one that was made by hand. */
export function parseTodoCsv(text: string, labels: TodoLabels): ReadTodos {
  const [header, ...rows] = parseCsv(text.trimStart(), { lenient: true });
  if (!header || rows.length === 0) return { read: [], missing: [] };
  const places = new Map(
    columns.map(column => {
      const place = header.indexOf(headers[column]);
      return [column, place === -1 ? header.indexOf(column) : place];
    }),
  );
  if (places.get('title') === -1) throw new TodoCsvFormatError();

  const listIds = new Map(labels.accounts.allTodoLists.map(({ name, id }) => [name, id]));
  const tagIds = new Map(labels.tags.tags.map(({ name, id }) => [name, id]));
  const missing = new Set<string>();
  const read = rows.flatMap(row => {
    const cell = (column: Column) => readCsvText(row[places.get(column) ?? -1] ?? '');
    const title = cell('title').trim();
    if (title === '') return [];
    const dueDate = cell('dueDate').trim();
    const start = parseCsvDateTime(dueDate);
    const allDay = cell('allDay');
    // A day without a time is a whole day, unless the file says otherwise.
    const isAllDay =
      ['是', '1'].includes(allDay) ||
      allDay.toLowerCase() === 'true' ||
      (allDay.trim() === '' && start !== null && !dueDate.includes(':'));
    const list = cell('list').trim();
    if (!listIds.has(list)) missing.add(list);
    const todo = new TodoItem({
      title,
      start: isAllDay ? start?.date : start,
      allDay: isAllDay,
      priority: readPriority(cell('priority').trim()),
      listId: listIds.get(list) ?? inboxListId,
      tagIds: readTagIds(cell('tags'), tagIds, missing),
      star: ['是', '1'].includes(cell('star')),
      isCompleted: ['是', '1'].includes(cell('completed')),
      description: cell('description').trim() || null,
    });
    const others = otherColumns.map(column => {
      // A todo that was ticked in the other program is still the same one.
      const isTick = column === 'completed' && places.get(column) !== -1;
      return isTick ? yesNo(false) : cell(column).trim();
    });
    return { todo, source: JSON.stringify([title, start, isAllDay, ...others]) };
  });
  return { read, missing: [...missing].filter(Boolean) };
}

/**
 * Finds the tags that a cell names. A name may itself hold the sign that stands between two of them: the longest known
 * name counts.
 */
function readTagIds(
  text: string,
  tagIds: ReadonlyMap<string, string>,
  missing: Set<string>,
): readonly string[] {
  const parts = text.split(';');
  const mostParts = Math.max(1, ...[...tagIds.keys()].map(name => name.split(';').length));
  const found = new Set<string>();
  let from = 0;
  while (from < parts.length) {
    let length = mostParts;
    let id: string | undefined;
    do
      id = tagIds.get(
        parts
          .slice(from, from + length)
          .join(';')
          .trim(),
      );
    while (id === undefined && --length > 0);
    if (id !== undefined) found.add(id);
    else missing.add(parts[from]?.trim() ?? '');
    from += Math.max(length, 1);
  }
  return [...found];
}

function readPriority(text: string): TodoPriority {
  const known = Object.entries(priorityTexts) as readonly (readonly [TodoPriority, string])[];
  return known.find(([, label]) => label === text)?.[0] ?? 'none';
}
