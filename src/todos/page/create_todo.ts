import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import type { TodoFilter } from '../filter/todo_filter.ts';

/** Opens the form for a new todo that fits what the page shows, or one of its columns. */
export function createTodoFor(services: Services, column?: Pick<TodoFilter, 'listId' | 'tagIds'>): void {
  const filter = services.get(currentTodoFilterKey).value;
  const { quickFilterId } = filter;
  const { listId, tagIds } = column ?? filter;
  const start = quickFilterId === 'today' ? services.get(deviceKey).clock.today : undefined;
  const editor = services.get(itemEditorKey);
  void editor.showEventEditor({ tab: 'todo', start, listId: listId ?? undefined, tagIds });
}

/** Lets the user make a todo of one of the common reminders, which bring their own dates. */
export function createTodoFromReminder(services: Services): void {
  const { listId, tagIds } = services.get(currentTodoFilterKey).value;
  void services.get(itemEditorKey).createFromCommonReminder({ listId: listId ?? undefined, tagIds });
}
