import { deleteListAndMoveTodos } from '../../src/todos/lists/delete_todo_list.ts';
import { listIdOf } from '../../src/todos/store/group_todos.ts';
import { todoAccountStoreKey } from '../../src/todos/store/todo_account_store.ts';
import { inboxListId, TodoList } from '../../src/todos/store/todo_list.ts';
import { TodoTag } from '../../src/todos/store/todo_tag.ts';
import { DuplicateTagNameError, todoTagManagerKey } from '../../src/todos/store/todo_tag_manager.ts';
import { deleteTagEverywhere } from '../../src/todos/tags/delete_tag_everywhere.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Works on lists and tags, and on what todos have of them. */
export const randomLabels: RandomWork = { changes: changesOfLabels, shownOn: labelsOn };

/** What a user may do with lists and tags now. `value` is the name of a new one. */
function changesOfLabels(
  { services, todos }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const lists = services.get(todoAccountStoreKey);
  const tags = services.get(todoTagManagerKey);
  // The `null` stands for no parent, so a new list may also come to lie at the top.
  const parentId = pick([null, ...lists.allTodoLists])?.id;
  const todo = pick(todos.todos);
  // Tags that todos have are picked more often than others.
  const used = todos.todos.flatMap(({ tagIds }) => tagIds.flatMap(id => tags.findTag(id) ?? []));
  const tag = pick([...used, ...used, ...tags.tags]);
  const list = pick(
    [...todos.todos.flatMap(({ listId }) => lists.findTodoList(listId) ?? []), ...lists.allTodoLists].filter(
      ({ id }) => id !== inboxListId,
    ),
  );
  // Names come again, also those of deleted lists and tags.
  const name = pick([value, value, value, '旅行']) ?? value;
  const label = { id: value, name, color: 1 };
  const changes: RandomChange[] = [
    {
      text: `adds the list ${value}: ${name} below ${parentId}`,
      run: () => lists.addList(new TodoList({ ...label, parentId })),
      created: value,
    },
    {
      text: `adds the tag ${value}: ${name}`,
      run: () => tags.addTag(new TodoTag(label)),
      // There may be a tag of that name already.
      ...(name === value && { created: value }),
    },
  ];
  changes.push({
    text: 'turns the order of the lists',
    // Changing the signs reverses the order: 1, 2, 3 become -1, -2, -3. A second run brings the
    // first order back, and lists with equal numbers stay equal.
    run: () =>
      lists.saveLists(lists.allTodoLists, stored => stored.copyWith({ sortOrder: -stored.sortOrder })),
  });
  if (list) {
    changes.push(
      {
        text: `renames the list ${list.id} to ${name}`,
        run: () => lists.saveLists([list], stored => stored.copyWith({ name })),
      },
      {
        text: `deletes the list ${list.id}`,
        run: () => deleteListAndMoveTodos(services, list, { targetId: inboxListId }),
        deleted: list.cloudIdOrId(),
      },
    );
  }
  if (tag) {
    changes.push(
      {
        text: `renames the tag ${tag.id} to ${name}`,
        // A name that another tag has may be refused, which is a fair result here. Any other error
        // still fails the change.
        run: () => tags.updateTag(tag.id, stored => stored.copyWith({ name })).catch(refuseOnlyNames),
        // Renamed like another tag, it becomes one with that.
        ...(name !== value && { deleted: tag.cloudIdOrId() }),
      },
      {
        text: `deletes the tag ${tag.id}`,
        run: () => deleteTagEverywhere(services, tag.id),
        deleted: tag.cloudIdOrId(),
      },
    );
  }
  if (tag && todo) {
    const others = todo.tagIds.filter(id => id !== tag.id);
    const tagIds = others.length < todo.tagIds.length ? others : [...others, tag.id];
    const change = {
      text: `changes the tags of ${todo.id} to ${tagIds}`,
      run: () => todos.updateTodo(todo.id, stored => stored.copyWith({ tagIds })),
      todoId: todo.id,
    };
    // Four entries give this change more weight against those to the lists and tags themselves.
    changes.push(change, change, change, change);
  }
  return changes;
}

/**
 * Swallows the error of a name already taken and throws all others again, so that the promise it
 * is attached to fails only for those.
 */
function refuseOnlyNames(error: unknown): void {
  if (!(error instanceof DuplicateTagNameError)) throw error;
}

/** All lists and tags, and what todos have of them. */
function labelsOn({ services, todos }: CloudDevice): readonly string[] {
  const lists = services.get(todoAccountStoreKey);
  const tags = services.get(todoTagManagerKey);
  // Gives the id by which a list is compared, or `nothing` if there is no such list.
  const listOf = (id: string) => lists.findTodoList(id)?.cloudIdOrId() ?? 'nothing';
  // The rest pattern in the first entry copies the fields of a list but not the methods of its
  // class, so the id is put together from `cloudId` and `id` there.
  return [
    ...lists.allTodoLists.map(
      ({ parentId, ...list }) =>
        `list ${list.cloudId || list.id}: ${list.name} ${list.sortOrder} below ${listOf(parentId ?? '')}`,
    ),
    ...tags.tags.map(({ id, cloudId, name, sortOrder }) => `tag ${cloudId || id}: ${name} ${sortOrder}`),
    ...todos.todos.map(todo => {
      const tagIds = todo.tagIds.flatMap(id => tags.findTag(id)?.cloudIdOrId() ?? []);
      return `todo ${todo.id}: in ${listOf(listIdOf(todo))} with ${tagIds}`;
    }),
  ];
}
