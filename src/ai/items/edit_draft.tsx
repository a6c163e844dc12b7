import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { EventFormState } from '../../editing/event/event_form.ts';
import { eventDialog, todoDialog } from '../../editing/open/show_form.tsx';
import { TodoFormState } from '../../editing/todo/todo_form.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { calendarInSightKey } from '../../events/operations/calendar_in_sight.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { unknownCalendars } from '../../exchange/import/preview_services.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { DetachedTodos } from '../../todos/changes/detached_todos.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

/** Shows a proposed item in the form that stored ones have. `onSaved` gets the changed item; nothing is stored. */
export async function editDraft(
  services: Services,
  item: AgendaItem,
  onSaved: (item: AgendaItem) => void,
  anchor?: Anchor,
): Promise<void> {
  const { id } = item;
  const own = new Services(services).provide(calendarInSightKey, {
    isOpen: true,
    showsDay: () => true,
    openDay() {},
  });
  const tell = (changed: AgendaItem | null) => changed && onSaved(changed);
  const isTodo = item instanceof TodoItem;
  if (isTodo) {
    const todos = new DetachedTodos(services, [item]);
    // After 保存 closes the form, its message offers to open it again: changes made there count, too.
    todos.changes.listen(() => tell(todos.getTodo(id)));
    own.provide(todoManagerKey, todos);
  } else {
    const events = new DetachedEvents(unknownCalendars, services.get(deviceKey).clock);
    events.replaceAll([item]);
    events.changes.beforePages(() => tell(events.getEvent(id)));
    own.provide(eventManagerKey, events);
  }
  const dialog = isTodo
    ? todoDialog(new TodoFormState(own, { id }))
    : eventDialog(new EventFormState(own, { id }));
  const draw = (close: () => void) => <ServicesContext value={own}>{dialog.draw(close)}</ServicesContext>;
  await showFormDialog(own, { ...dialog, draw }, anchor);
}
