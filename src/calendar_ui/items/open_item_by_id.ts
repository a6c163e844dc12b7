import type { Services } from '../../app_state/services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { findItem } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

/**
 * For notices, widgets and links, which know only the id. False when there is nothing to open: the item, or that day of
 * it, is gone.
 * @public
 */
export async function openItemById(services: Services, id: string): Promise<boolean> {
  const [events, todos] = [services.get(eventManagerKey), services.get(todoManagerKey)];
  // Shortly after the start it may not have been read yet.
  await Promise.allSettled([events.whenLoaded(), todos.whenLoaded()]);
  const other = services.get(agendaItemsKey).otherItem(id);
  const todo = todos.getTodo(id);
  const item = todo ?? events.getEvent(id) ?? other?.item;
  const ref: ItemRef = { id, kind: todo ? 'todo' : 'event', categoryId: item?.categoryId ?? '' };
  if (!other && !findItem(services, ref)) return false;
  services.get(itemOpenerKey).openItem(ref);
  return true;
}
