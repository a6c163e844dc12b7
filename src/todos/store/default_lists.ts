import type { DateTime } from '../../base/time/date_time.ts';
import { TodoAccount } from './todo_account.ts';
import { defaultTodoAccountId, inboxListId, TodoList } from './todo_list.ts';

const starters = [
  { id: inboxListId, name: '收集箱', color: 0xff2196f3 },
  { id: 'work', name: '工作', color: 0xff4caf50 },
  { id: 'personal', name: '个人', color: 0xffff9800 },
].map((values, sortOrder) => ({ ...values, sortOrder }));

export function defaultTodoLists(now: DateTime): readonly TodoList[] {
  return starters.map(values => new TodoList({ ...values, isSystem: true, createdAt: now, updatedAt: now }));
}

/** The list without what was changed since it came with the app. Null: the user has made it. */
export function listAsItCame(list: TodoList): TodoList | null {
  const starter = starters.find(({ id }) => id === list.cloudIdOrId());
  if (!starter || list.accountId !== defaultTodoAccountId) return null;
  const { name, color, sortOrder } = starter;
  return list.copyWith({ name, color, sortOrder, parentId: null, unknownCloudFields: null });
}

/**
 * Adds what everybody has: the account of the user's own lists, and in it the inbox. The other starters may be deleted.
 */
export function withDefaultLists(stored: readonly TodoAccount[], now: DateTime): readonly TodoAccount[] {
  const lists = defaultTodoLists(now);
  const account = stored.find(({ id }) => id === defaultTodoAccountId);
  if (!account) {
    const added = new TodoAccount({
      id: defaultTodoAccountId,
      type: 'local',
      displayName: '我的待办',
      lists,
    });
    return [added, ...stored];
  }
  if (account.lists.some(({ id }) => id === inboxListId)) return stored;
  const completed = account.copyWith({ lists: [...lists.slice(0, 1), ...account.lists] });
  return stored.map(other => (other === account ? completed : other));
}
