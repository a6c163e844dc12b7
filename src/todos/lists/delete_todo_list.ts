import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { storedOrTold } from '../../events/operations/stored_or_told.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { listIdOf } from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import type { TodoList } from '../store/todo_list.ts';

/** The completed ones too. */
export function todosOfList(services: Services, { id }: TodoList): readonly TodoItem[] {
  return services.get(todoManagerKey).todos.filter(todo => listIdOf(todo) === id);
}

/** Without a target the todos are deleted. False when the list is still there. */
export async function deleteListAndMoveTodos(
  services: Services,
  list: TodoList,
  targetId: string | null,
): Promise<boolean> {
  const isDeleted = await storedOrTold(services, async () => {
    await services.get(todoManagerKey).change(edit => {
      // Also what came into the list while the user was asked.
      for (const { id } of todosOfList(services, list)) {
        if (targetId === null) edit.deleteTodo(id);
        else edit.updateTodo(id, todo => todo.copyWith({ listId: targetId }));
      }
    });
    return services.get(todoAccountStoreKey).deleteList(list);
  });
  return isDeleted === true;
}
