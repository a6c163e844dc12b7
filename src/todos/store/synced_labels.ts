/*
 * Gives cloud sync one common shape for reading and changing the user's lists and tags, whatever
 * store they live in. Records are taken from the store at each call, so nothing here keeps a copy
 * that could grow stale. What comes from the server is written back with the silent options.
 * Taking off and taking in first work out which labels go and which stay, and then put just the
 * differences into a single edit.
 */
import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import { withStarters } from '../../cloud/starters.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { inStep, isMarkedUnsent } from '../../events/model/sync_record.ts';
import { deletedIds, type PlainEdit } from '../../storage/item_edit.ts';
import { listAsItCame } from './default_lists.ts';
import { tagAsItCame } from './default_tags.ts';
import { listKey, type TodoAccountStore } from './todo_account_store.ts';
import type { TodoLabel } from './todo_label.ts';
import { defaultTodoAccountId, isUploadableTodoList, TodoList } from './todo_list.ts';
import { TodoTag } from './todo_tag.ts';
import type { TodoTagManager } from './todo_tag_manager.ts';

/** For what a server has answered: that is no change of the user's. */
const silently = { sync: false, touch: false };

export function syncedTodoLists(accounts: TodoAccountStore): SyncedKind<TodoList> {
  const records = () => accounts.allTodoLists.filter(isUploadableTodoList);
  return {
    entityType: 'todoList',
    priority: 20,
    // A getter, because a plain property would keep the value from the moment this object was
    // built.
    get isLoaded() {
      return accounts.isLoaded;
    },
    records,
    find: id => records().find(list => list.id === id) ?? null,
    idOf: ({ id }) => id,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    // Being marked is not enough: a list that may not be uploaded never counts as unsent.
    isUnsent: list => isMarkedUnsent(list) && isUploadableTodoList(list),
    isBuiltIn: list => listAsItCame(list) !== null,
    asItCame: listAsItCame,
    titleOf: ({ name }) => name,
    placeOf: ({ accountId }) => [accounts.findTodoAccount(accountId)?.displayName ?? ''],
    toPayload: list => list.toMap(),
    fromPayload: TodoList.fromMap,
    placesOf: ({ parentId }) => [entryKey('todoList', parentId ?? '')],
    // A list waits only for a parent that is found, is no system list and has no remote id yet. A
    // missing parent or a system list does not hold it up.
    isWaitingForParent({ parentId }) {
      const parent = accounts.findTodoList(parentId ?? '');
      return parent !== null && !parent.isSystem && parent.remoteId === '';
    },
    // Compares by identity: only if the stored list is still the very object that was sent does it
    // get the fields of inStep. One that was changed meanwhile gets just the remote id, so the
    // newer change is not taken for sent.
    acknowledge: (sent, { remoteId }) =>
      accounts.saveLists([sent], list => list.copyWith({ remoteId, ...(list === sent && inStep) }), silently),
    takeOff: goes =>
      accounts.change(edit => {
        // Only the default account is looked at, so lists of other accounts stay untouched.
        const own = accounts.findTodoAccount(defaultTodoAccountId)?.lists ?? [];
        const staying = own.filter(list => !goes(list));
        const left = withStarters(staying, accounts.starters, list => list.cloudIdOrId());
        replaceLabels(edit, own, left, listKey);
        console.info(`TodoAccountManager: 已清理同步清单，保留 ${left.length} 个本地清单`);
      }),
    takeIn: (own, deleted) =>
      accounts.change(edit => {
        const stored = accounts.findTodoAccount(defaultTodoAccountId)?.lists ?? [];
        // Only the lists that give way are passed as stored, so the remaining ones are neither
        // removed nor written again.
        replaceLabels(edit, replacedBy(stored, own, deleted), own, listKey);
      }),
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
    // System tags do not count as unsent, even when they are marked.
    isUnsent: tag => isMarkedUnsent(tag) && !tag.isSystem,
    isBuiltIn: tag => tagAsItCame(tag) !== null,
    asItCame: tagAsItCame,
    titleOf: ({ name }) => name,
    toPayload: tag => tag.toMap(),
    fromPayload: TodoTag.fromMap,
    // The same identity rule as for lists: a tag edited after sending takes the remote id alone.
    acknowledge: (sent, { remoteId }) =>
      tags.updateTag(sent.id, tag => tag.copyWith({ remoteId, ...(tag === sent && inStep) }), silently),
    takeOff: goes =>
      tags.change(edit => {
        const staying = tags.tags.filter(tag => !goes(tag));
        const left = withStarters(staying, tags.starters, tag => tag.cloudIdOrId());
        replaceLabels(edit, tags.tags, left, ({ id }) => id);
        // Has to come after replaceLabels, since it counts the deletions which that call has put
        // into the edit.
        const { length: gone } = deletedIds(edit.changes);
        console.info(`TodoTagManager: 已清理 ${gone} 个已同步标签，保留 ${left.length} 个本地标签`);
      }),
    takeIn: (own, deleted) =>
      tags.change(edit => {
        replaceLabels(edit, replacedBy(tags.tags, own, deleted), own, ({ id }) => id);
      }),
  };
}

/**
 * The stored lists or tags that give way to those that come back. A starter has the same cloud id on all devices,
 * whatever its own id.
 */
function replacedBy<Label extends TodoLabel & { cloudIdOrId(): string }>(
  stored: readonly Label[],
  own: readonly Label[],
  deletedIds: ReadonlySet<string>,
): readonly Label[] {
  const names = new Set(own.map(label => label.cloudIdOrId()));
  // A stored label with id "x" and cloud id "work" gives way to an incoming one with cloud id
  // "work", though their ids differ.
  return stored.filter(label => deletedIds.has(label.id) || names.has(label.cloudIdOrId()));
}

function replaceLabels<Label extends TodoLabel>(
  edit: PlainEdit<Label>,
  stored: readonly Label[],
  left: readonly Label[],
  keyOf: (label: Label) => string,
): void {
  // Labels are compared as objects, so a new copy under an old key is first put as null and then
  // as itself. With the loops swapped, null would be put last under that key.
  for (const label of stored) if (!left.includes(label)) edit.put(keyOf(label), null, silently);
  for (const label of left) if (!stored.includes(label)) edit.put(keyOf(label), label, silently);
}
