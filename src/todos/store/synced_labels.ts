import { withoutAccount } from '../../cloud/starters.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep, isMarkedUnsent } from '../../events/model/sync_record.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { deletedIds, type PlainEdit } from '../../storage/item_edit.ts';
import { listAsItCame } from './default_lists.ts';
import { tagAsItCame } from './default_tags.ts';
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
    isBuiltIn: list => listAsItCame(list) !== null,
    asItCame: listAsItCame,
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
        const left = withoutAccount(own, {
          kept,
          starters: accounts.starters,
          nameOf: list => list.cloudIdOrId(),
          isUsed: list => used.has(list),
          asNew: list =>
            (listAsItCame(list) ?? list).copyWith({ ...asNew, isSystem: isProtectedTodoList(list) }),
        });
        replaceLabels(edit, own, left, listKey);
        console.info(`TodoAccountManager: 已清理同步清单，保留 ${left.length} 个本地清单`);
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
    isBuiltIn: tag => tagAsItCame(tag) !== null,
    asItCame: tagAsItCame,
    titleOf: ({ name }) => name,
    toPayload: tag => tag.toMap(),
    fromPayload: TodoTag.fromMap,
    acknowledge: (sent, { remoteId }) =>
      tags.updateTag(sent.id, tag => tag.copyWith({ remoteId, ...(tag === sent && inStep) }), silently),
    removeSent: kept =>
      tags.change(edit => {
        const used = new Set(filed.todos.flatMap(({ tagIds }) => tagIds.map(id => tags.findTag(id))));
        const stays = (tag: TodoTag) => !tag.remoteId.trim() || kept.has(tag.id) || used.has(tag);
        const names = new Set(tags.tags.filter(stays).map(({ name }) => name));
        const left = withoutAccount(tags.tags, {
          kept,
          // Two tags of one name could not be told apart.
          starters: tags.starters.filter(({ name }) => !names.has(name)),
          nameOf: tag => tag.cloudIdOrId(),
          isUsed: tag => used.has(tag),
          asNew: tag => (tagAsItCame(tag) ?? tag).copyWith(asNew),
        });
        replaceLabels(edit, tags.tags, left, ({ id }) => id);
        const { length: gone } = deletedIds(edit.changes);
        console.info(`TodoTagManager: 已清理 ${gone} 个已同步标签，保留 ${left.length} 个本地标签`);
      }),
  };
}

const asNew = { remoteId: '', syncStatus: 'pending', syncRetryCount: 0 } as const;

function replaceLabels<Label extends TodoLabel>(
  edit: PlainEdit<Label>,
  stored: readonly Label[],
  left: readonly Label[],
  keyOf: (label: Label) => string,
): void {
  for (const label of stored) if (!left.includes(label)) edit.put(keyOf(label), null, silently);
  for (const label of left) if (!stored.includes(label)) edit.put(keyOf(label), label, silently);
}
