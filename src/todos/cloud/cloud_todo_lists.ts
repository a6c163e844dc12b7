import { isJsonObject } from '../../base/text/json_object.ts';
import type { CloudKind } from '../../cloud/cloud_kind.ts';
import { isEdited, mergeFields } from '../../cloud/pull/apply_rows.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import type { PlainEdit } from '../../storage/item_edit.ts';
import { listKey, type TodoAccountStore } from '../store/todo_account_store.ts';
import { isProtectedTodoList, TodoList } from '../store/todo_list.ts';
import { cloudLabelData, unknownLabelFields } from './cloud_label_data.ts';
import type { CloudRelations } from './cloud_relations.ts';
import { PulledLabels } from './pulled_labels.ts';
import { tellOfDeletedStarters, tellOfUsedStarters } from './used_starters.ts';

interface CloudListNeeds {
  readonly accounts: TodoAccountStore;
  readonly relations: CloudRelations;
  readonly synced: SyncedKind<TodoList>;
  readonly queue: Pick<SyncQueueManager, 'waitingDeletion' | 'queue'>;
}

export function cloudTodoLists({ accounts, relations, synced, queue }: CloudListNeeds): CloudKind<TodoList> {
  const kind: CloudKind<TodoList> = {
    entityType: 'todoList',
    label: '待办列表',
    toPushItem(list) {
      const parentId = accounts.findTodoList(list.parentId ?? '')?.cloudIdOrId() ?? list.parentId;
      return { clientId: list.cloudIdOrId(), data: { ...cloudLabelData(list), parentId } };
    },
    toDeletion: (id, previous) => ({ clientId: previous?.cloudIdOrId() ?? id, data: null }),
    withRemoteId: (list, remoteId) => list.copyWith({ remoteId }),
    fromRow({ id, data }, present) {
      if (!isJsonObject(data)) throw new Error(`清单 remoteId=${id} 的数据为空或格式无效`);
      if (!data.id || !data.name) throw new Error('清单缺少 ID 或名称');
      const list = TodoList.fromMap(data);
      if (!accounts.findTodoAccount(list.accountId)) {
        throw new Error(`待办清单所属账号尚未就绪：${list.accountId}`);
      }
      return list.copyWith({
        id: present?.id,
        cloudId: list.id,
        remoteId: id,
        unknownCloudFields: unknownLabelFields(data, list),
        // The cloud only has lists that somebody has touched.
        isSystem: false,
      });
    },
    async change(work) {
      const removed = await accounts.change(edit => {
        const lists = new PulledLabels<TodoList>({ stored: accounts.allTodoLists, edit, keyOf: listKey });
        work(lists);
        return lists.removed;
      });
      if (removed.size === 0) return;
      await relations.leaveLists(removed);
      // The lists below a deleted one keep its id: the device that deletes it moves them up, and sends that.
      await accounts.change(edit => {
        for (const list of removed) {
          const isStored = accounts.findTodoList(list.id) === list;
          if (isStored && !isProtectedTodoList(list)) edit.put(listKey(list), null, { sync: false });
        }
      });
    },
    merge(versions) {
      const { mine, theirs, previous } = versions;
      if (theirs || !previous) return mergeFields(kind, synced, versions);
      // Whoever only changes the order of the lists, or deletes the one above, wants none of them back.
      const isWanted = isEdited({ byProducts: ['sortOrder', 'parentId'] }, synced, { mine, previous });
      return isWanted || relations.holdsUnsent(mine) ? mine : null;
    },
    lacksSome: () => relations.lacksLists(),
    async afterPull({ broughtBack, incomplete }) {
      const store = {
        entityType: 'todoList',
        starters: accounts.starters.filter(list => !isProtectedTodoList(list)),
        find: (id: string) => accounts.findTodoList(id),
        keyOf: listKey,
        change: (work: (edit: PlainEdit<TodoList>) => void) => accounts.change(work),
      } as const;
      if (broughtBack.has('todoList') && !incomplete.has('todoList')) {
        await tellOfDeletedStarters(store, queue, accounts.allTodoLists);
      }
      await tellOfUsedStarters<TodoList>(store, queue, relations.namedIds().lists);
    },
  };
  return kind;
}
