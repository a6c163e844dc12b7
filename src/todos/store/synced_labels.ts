import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep, isMarkedUnsent } from '../../events/model/sync_record.ts';
import type { TodoAccountStore } from './todo_account_store.ts';
import { isUploadableTodoList, TodoList } from './todo_list.ts';
import { TodoTag } from './todo_tag.ts';
import type { TodoTagManager } from './todo_tag_manager.ts';

/** What a server has answered is no change of the user's. */
const silently = { sync: false, touch: false };

export function syncedTodoLists(accounts: TodoAccountStore): SyncedKind<TodoList> {
  const records = () => accounts.allTodoLists.filter(isUploadableTodoList);
  return {
    entityType: 'todoList',
    priority: 20,
    get isLoaded() {
      return accounts.isLoaded;
    },
    records,
    find: id => records().find(list => list.id === id) ?? null,
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    isUnsent: list => isMarkedUnsent(list) && isUploadableTodoList(list),
    isBuiltIn: ({ id }) => id === 'work' || id === 'personal',
    toPayload: list => list.toMap(),
    fromPayload: TodoList.fromMap,
    isWaitingForParent({ parentId }) {
      const parent = accounts.findTodoList(parentId ?? '');
      return parent !== null && !parent.isSystem && parent.remoteId === '';
    },
    acknowledge: (sent, { remoteId }) =>
      accounts.saveLists([sent], list => list.copyWith({ remoteId, ...(list === sent && inStep) }), silently),
  };
}

export function syncedTodoTags(tags: TodoTagManager): SyncedKind<TodoTag> {
  return {
    entityType: 'todoTag',
    priority: 30,
    get isLoaded() {
      return tags.isLoaded;
    },
    records: () => tags.tags,
    find: id => tags.tags.find(tag => tag.id === id) ?? null,
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    isUnsent: tag => isMarkedUnsent(tag) && !tag.isSystem,
    isBuiltIn: ({ id }) => id.startsWith('default_tag_'),
    toPayload: tag => tag.toMap(),
    fromPayload: TodoTag.fromMap,
    acknowledge: (sent, { remoteId }) =>
      tags.updateTag(sent.id, tag => tag.copyWith({ remoteId, ...(tag === sent && inStep) }), silently),
  };
}
