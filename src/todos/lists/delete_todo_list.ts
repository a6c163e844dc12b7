import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { listIdOf } from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { inboxListId, type TodoList } from '../store/todo_list.ts';

/** All todos of a list, the completed ones too. */
export function todosOfList(services: Services, { id }: TodoList): readonly TodoItem[] {
  return services.get(todoManagerKey).todos.filter(todo => listIdOf(todo) === id);
}

/** What becomes of the todos in a deleted list. */
export type TodosOfList = { readonly targetId: string } | { readonly deletedIds: ReadonlySet<string> };

/** Deletes a list, and moves or deletes its todos. False when the list is still there. */
export async function deleteListAndMoveTodos(
  services: Services,
  list: TodoList,
  answer: TodosOfList,
): Promise<boolean> {
  const isDeleted = await storedOrTold(services, async () => {
    await services.get(todoManagerKey).change(edit => {
      const listId = 'targetId' in answer ? answer.targetId : inboxListId;
      for (const { id } of todosOfList(services, list)) {
        // Todos that came into the list while the user was asked are moved: only the others were said to be deleted.
        if ('deletedIds' in answer && answer.deletedIds.has(id)) edit.deleteTodo(id);
        else edit.updateTodo(id, todo => todo.copyWith({ listId }));
      }
    });
    return services.get(todoAccountStoreKey).deleteList(list);
  });
  return isDeleted === true;
}
