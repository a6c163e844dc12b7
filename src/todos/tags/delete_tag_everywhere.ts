import type { Services } from '../../app_state/services.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';

/** First from all todos: one that kept it would have a tag that nobody can take away. */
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
