import { isJsonObject } from '../../base/text/json_object.ts';
import type { CloudKind } from '../../cloud/cloud_kind.ts';
import { listKey, type TodoAccountStore } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';
import { cloudLabelData, unknownLabelFields } from './cloud_label_data.ts';
import type { CloudRelations } from './cloud_relations.ts';
import { PulledLabels } from './pulled_labels.ts';

const silently = { sync: false, touch: false };

export function cloudTodoLists(accounts: TodoAccountStore, relations: CloudRelations): CloudKind<TodoList> {
  return {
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
      });
    },
    async change(work) {
      const removed = await accounts.change(edit => {
        const lists = new PulledLabels<TodoList>({ stored: accounts.allTodoLists, edit, keyOf: listKey });
        work(lists);
        return lists.removed;
      });
      if (removed.size > 0) await relations.leaveLists(removed);
      for (const list of removed) {
        if (accounts.findTodoList(list.id) === list) await accounts.deleteList(list, silently);
      }
    },
    lacksSome: () => relations.lacksLists(),
  };
}
