import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { eventImportCard, todoImportCard } from './event_list_import.ts';

/** What was deleted, to be made anew. */
export function proposeAgain(request: ActionRequest, items: readonly AgendaItem[]): void {
  const { services } = request;
  request.addAssistantText('刚才删除的可以重新加回来：');
  const todos = items.filter(item => item instanceof TodoItem);
  const events = items.flatMap(item => (item instanceof TodoItem ? [] : item));
  const id = () => crypto.randomUUID();
  if (events.length > 0)
    request.addCard(
      eventImportCard(
        services,
        events.map(event => event.copyWith({ id: id() })),
      ),
    );
  if (todos.length > 0)
    request.addCard(
      todoImportCard(
        services,
        todos.map(todo => todo.copyWith({ id: id() })),
      ),
    );
}
