import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';

// The bar is empty as soon as a todo is sent, but nothing is stored before thousands of others have been read. Should the
// app end meanwhile, the next start stores it.

const draftOfSent = 'sentTodos';

export function keepSentTodo(services: Services, todo: TodoItem): void {
  keep(services, { ...sentTodos(services), [todo.id]: todo.toJson() });
}

export function forgetSentTodo(services: Services, id: string): void {
  const { [id]: _, ...others } = sentTodos(services);
  keep(services, others);
}

export async function storeSentTodos(services: Services): Promise<void> {
  for (const json of Object.values(sentTodos(services)).filter(isJsonObject)) {
    const todo = TodoItem.fromJson(json);
    const isStored = await storedOrTold(services, () =>
      services.get(todoManagerKey).change(edit => {
        if (!edit.getTodo(todo.id)) edit.addTodo(todo);
        return true;
      }),
    );
    if (!isStored) return;
    forgetSentTodo(services, todo.id);
  }
}

function sentTodos(services: Services): JsonObject {
  return services.get(formDraftsKey).read(draftOfSent) ?? {};
}

function keep(services: Services, sent: JsonObject): void {
  services.get(formDraftsKey).keep(draftOfSent, Object.keys(sent).length > 0 ? sent : null);
}
