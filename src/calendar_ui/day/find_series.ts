import type { Services } from '../../app_state/services.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';

/**
 * What is stored of an item, or the series when the item is one of its days. Null for what is not stored, such as
 * festivals.
 */
export function findSeries(
  services: Services,
  { id, kind }: Pick<ViewEntry, 'id' | 'kind'>,
): AgendaItem | null {
  if (kind === 'todo') return services.find(todoTicksKey)?.findTodo(id) ?? null;
  const events = services.get(eventManagerKey);
  return events.getEvent(events.seriesIdOf(id));
}
