import type { KeptRecords, SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep, isMarkedUnsent } from '../../events/model/sync_record.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { deletedIds } from '../../storage/item_edit.ts';
import { listKey, type TodoAccountStore } from './todo_account_store.ts';
import type { TodoLabel } from './todo_label.ts';
import { defaultTodoAccountId, isProtectedTodoList, isUploadableTodoList, TodoList } from './todo_list.ts';
import { TodoTag } from './todo_tag.ts';
import type { TodoTagManager } from './todo_tag_manager.ts';

/** What a server has answered is no change of the user's. */
const silently = { sync: false, touch: false };

/** What is filed under them. */
interface FiledTodos {
  readonly todos: readonly Pick<TodoItem, 'listId' | 'tagIds'>[];
}

export function syncedTodoLists(accounts: TodoAccountStore, filed: FiledTodos): SyncedKind<TodoList> {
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
    titleOf: ({ name }) => name,
    placeOf: ({ accountId }) => [accounts.findTodoAccount(accountId)?.displayName ?? ''],
    toPayload: list => list.toMap(),
    fromPayload: TodoList.fromMap,
    isWaitingForParent({ parentId }) {
      const parent = accounts.findTodoList(parentId ?? '');
      return parent !== null && !parent.isSystem && parent.remoteId === '';
    },
    acknowledge: (sent, { remoteId }) =>
      accounts.saveLists([sent], list => list.copyWith({ remoteId, ...(list === sent && inStep) }), silently),
    removeSent: kept =>
      accounts.change(edit => {
        const used = new Set<TodoList>();
        const use = (id: string | null) => {
          const list = accounts.findTodoList(id ?? '');
          if (!list || used.has(list)) return;
          used.add(list);
          use(list.parentId);
        };
        const own = accounts.findTodoAccount(defaultTodoAccountId)?.lists ?? [];
        for (const { listId } of filed.todos) use(listId);
        for (const { id, remoteId } of own) if (!remoteId || kept.has(id)) use(id);
        for (const list of own) {
          const isSystem = isProtectedTodoList(list) || list.isSystem;
          const stays = isSystem || used.has(list);
          if (!isLeaving(list, kept, stays)) continue;
          edit.put(listKey(list), stays ? list.copyWith({ ...asNew, isSystem }) : null, silently);
        }
        const left = own.length - deletedIds(edit.changes).length;
        console.info(`TodoAccountManager: 已清理同步清单，保留 ${left} 个本地清单`);
      }),
  };
}

export function syncedTodoTags(tags: TodoTagManager, filed: FiledTodos): SyncedKind<TodoTag> {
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
    titleOf: ({ name }) => name,
    toPayload: tag => tag.toMap(),
    fromPayload: TodoTag.fromMap,
    acknowledge: (sent, { remoteId }) =>
      tags.updateTag(sent.id, tag => tag.copyWith({ remoteId, ...(tag === sent && inStep) }), silently),
    removeSent: kept =>
      tags.change(edit => {
        const used = new Set(filed.todos.flatMap(({ tagIds }) => tagIds.map(id => tags.findTag(id))));
        for (const tag of tags.tags) {
          const stays = tag.isSystem || used.has(tag);
          if (isLeaving(tag, kept, stays)) edit.put(tag.id, stays ? tag.copyWith(asNew) : null, silently);
        }
        const { length: gone } = deletedIds(edit.changes);
        const left = tags.tags.length - gone;
        console.info(`TodoTagManager: 已清理 ${gone} 个已同步标签，保留 ${left} 个本地标签`);
      }),
  };
}

const asNew = { remoteId: '', syncStatus: 'pending', syncRetryCount: 0 } as const;

/** Also of one that stays, but not for this account. */
function isLeaving({ id, remoteId }: TodoLabel, kept: KeptRecords, stays: boolean): boolean {
  return remoteId.trim() !== '' && !kept.has(id) && !(stays && kept.forSameAccount);
}
