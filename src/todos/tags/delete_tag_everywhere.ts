import type { Services } from '../../app_state/services.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';

/**
 * Takes a tag from all todos and deletes it. In this order, since nobody could take it away from a todo that kept it.
 */
export async function deleteTagEverywhere(services: Services, id: string): Promise<void> {
  const todos = services.get(todoManagerKey);
  await todos.change(edit => {
    for (const { id: todoId, tagIds } of todos.todos) {
      if (!tagIds.includes(id)) continue;
      edit.updateTodo(todoId, todo => todo.copyWith({ tagIds: todo.tagIds.filter(other => other !== id) }));
    }
  });
  await services.get(todoTagManagerKey).deleteTag(id);
}
