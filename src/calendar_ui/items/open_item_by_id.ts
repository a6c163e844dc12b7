import type { Services } from '../../app_state/services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { findItem } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

/**
 * Opens an item of which only the id is known, as in notices, widgets and links. False when there is nothing to open:
 * the item, or that day of it, is gone.
 */
export async function openItemById(services: Services, id: string): Promise<boolean> {
  const agenda = services.get(agendaItemsKey);
  // Shortly after the start the item may not have been read yet.
  await agenda.whenLoaded();
  const other = agenda.otherItem(id);
  const todo = services.get(todoManagerKey).getTodo(id);
  const item = todo ?? services.get(eventManagerKey).getEvent(id) ?? other?.item;
  const ref: ItemRef = { id, kind: todo ? 'todo' : 'event', categoryId: item?.categoryId ?? '' };
  if (!other && !findItem(services, ref)) return false;
  services.get(itemOpenerKey).openItem(ref);
  return true;
}
