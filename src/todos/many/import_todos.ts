import { inTurns } from '../../base/async/in_turns.ts';
import { lastingIds } from '../../base/csv/lasting_id.ts';
import { microsPerSecond } from '../../base/time/duration.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoEdit } from '../changes/todo_edit.ts';
import type { TodoManager } from '../changes/todo_manager.ts';
import { inboxListId } from '../store/todo_list.ts';
import { type ReadTodo, type TodoLabels, todoCells } from './todo_csv.ts';

interface ImportCounts {
  readonly added: number;
  /** Todos that were there already, and are done in the file by now. */
  readonly ticked: number;
  /** Todos that were there already, and have now got the list or tags that were missing then. */
  readonly sorted: number;
}

/**
 * Adds what a file holds, all of it or nothing. Todos that are there already stay single, whatever has become of them since
 * the file was read before, here or there.
 */
export async function addImportedTodos(
  todos: TodoManager,
  read: readonly ReadTodo[],
  labels: TodoLabels,
): Promise<ImportCounts> {
  const lasting = await lastingIds(read.map(({ source }) => source));
  const imported = read.map(({ todo }, at) => todo.copyWith({ id: lasting[at] }));
  const ids = new Set(imported.map(({ id }) => id));
  const inboxName = labels.accounts.findTodoList(inboxListId)?.name ?? '';
  const textOf = (todo: TodoItem) => {
    const cells = todoCells(todo, labels);
    return Object.values({ ...cells, list: cells.list || inboxName })
      .map(text => text.trim())
      .join('\0');
  };
  return todos.change(async edit => {
    const others = new Map<string, number>();
    await inTurns(todos.todos, todo => {
      if (ids.has(todo.id)) return;
      const text = textOf(todo);
      others.set(text, (others.get(text) ?? 0) + 1);
    });
    let [count, ticked, sorted] = [0, 0, 0];
    // Earlier versions dated an imported todo back by up to this much, but not its last change: it is untouched all the
    // same.
    const importTime = imported.length * microsPerSecond;
    await inTurns(imported, todo => {
      const known = edit.getTodo(todo.id);
      if (known) {
        const isSorted = sortIn(edit, known, todo);
        const { createdAt, updatedAt, isCompleted, recurrence } = known;
        const isUntouched = createdAt && updatedAt && updatedAt.since(createdAt) <= importTime;
        if (!todo.isCompleted || isCompleted || recurrence || !isUntouched) {
          if (isSorted) sorted++;
          return;
        }
        edit.updateTodo(todo.id, open => open.copyWith({ isCompleted: true }));
        ticked++;
        return;
      }
      const text = textOf(todo);
      const same = others.get(text) ?? 0;
      others.set(text, same - 1);
      if (same > 0) return;
      edit.addTodo(todo);
      // Of equal todos the newest comes first, to the second. Dated back one by one, they keep the order of the file.
      const earlier = -count * microsPerSecond;
      const madeEarlier = (added: TodoItem) => {
        const createdAt = added.createdAt?.add(earlier);
        return added.copyWith({ createdAt, updatedAt: createdAt });
      };
      edit.updateTodo(todo.id, madeEarlier, { touch: false });
      count++;
    });
    return { added: count, ticked, sorted };
  });
}

/** Gives a todo the list and tags of the file where it has none. What the user has sorted by hand stays where it is. */
function sortIn(edit: TodoEdit, known: TodoItem, { listId, tagIds }: TodoItem): boolean {
  const isUnlisted = [null, inboxListId].includes(known.listId) && ![null, inboxListId].includes(listId);
  const isUntagged = known.tagIds.length === 0 && tagIds.length > 0;
  if (!isUnlisted && !isUntagged) return false;
  edit.updateTodo(known.id, todo =>
    todo.copyWith({ ...(isUnlisted && { listId }), ...(isUntagged && { tagIds }) }),
  );
  return true;
}
