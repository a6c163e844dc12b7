import { inTurns } from '../../base/async/in_turns.ts';
import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { TodoAccountStore } from '../store/todo_account_store.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import { isTipId } from './todo_edit.ts';
import type { TodoManager } from './todo_manager.ts';

export function syncedTodos(
  todos: TodoManager,
  accounts: TodoAccountStore,
  tags: TodoTagManager,
): SyncedKind<TodoItem> {
  return {
    entityType: 'todo',
    priority: 50,
    get isLoaded() {
      return todos.isLoaded;
    },
    records: () => todos.todos,
    find: id => todos.findStored(id),
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // Tips stay on this device, so even a flagged one must not count as waiting to be sent.
    isUnsent: ({ id, needsCloudSync }) => needsCloudSync && !isTipId(id),
    isNothing: ({ id }) => isTipId(id),
    titleOf: ({ title }) => title,
    placeOf({ listId }) {
      const list = accounts.findTodoList(listId);
      return list ? [accounts.findTodoAccount(list.accountId)?.displayName ?? '', list.name] : [];
    },
    toPayload: todo => todo.toJson(),
    follows: { exDates: 'recurrence' },
    fromPayload: TodoItem.fromJson,
    categoryIdOf: ({ categoryId }) => categoryId,
    ownersOf: ({ listId }) => [entryKey('todoList', listId)],
    placesOf: ({ listId, tagIds }) => [
      entryKey('todoList', listId),
      ...tagIds.map(id => entryKey('todoTag', id)),
    ],
    // A todo keeps the id of a list or tag that was deleted: nobody waits for that.
    isWaitingForParent: ({ listId, tagIds }) =>
      [accounts.findTodoList(listId), ...tagIds.map(id => tags.findTag(id))].some(
        label => label !== null && !label.isSystem && label.remoteId === '',
      ),
    acknowledge: (sent, { remoteId }) =>
      todos.change(edit =>
        edit.acknowledge(sent.id, todo =>
          todo.copyWith({ remoteId, ...(todo === sent && { ...inStep, needsCloudSync: false }) }),
        ),
      ),
    takeOff: goes =>
      todos.change(edit => {
        // Chosen inside the change, so that the effect of earlier changes is seen. `sync: false`
        // keeps these deletions from being queued for the cloud.
        const leaving = todos.todos.filter(todo => !isTipId(todo.id) && goes(todo));
        console.info(`deleteSyncedTodos 删除 ${leaving.length} 条已同步待办`);
        return inTurns(leaving, ({ id }) => edit.deleteTodo(id, { sync: false }));
      }),
    takeIn: own =>
      todos.change(edit => inTurns(own, todo => edit.addTodo(todo, { sync: false, touch: false }))),
  };
}
