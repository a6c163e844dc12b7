import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { findItem } from '../../calendar_ui/panel/find_item.ts';
import { lessonIdPrefix } from '../../courses/lessons_of_days/lesson_item.ts';
import { widgetSnapshotItemId } from '../../events/model/widget_item_id.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';

interface LinkedItem {
  readonly itemId: string;
  readonly day: DateTime | null;
}

const specialDayKinds = new Map<string, SpecialDayKind>([
  ['birthday', 'birthday'],
  ['anniversary', 'anniversary'],
  ['remember', 'anniversary'],
  ['countdown', 'countdown'],
]);

export function specialDayKindOf(name: string): SpecialDayKind | null {
  return specialDayKinds.get(name) ?? null;
}

/**
 * The id of the item that a link means; with a date, that of its day. Null when there is no such item: the link never
 * opens another one.
 */
export async function findLinkedItem(
  services: Services,
  name: string,
  item: LinkedItem,
): Promise<string | null> {
  // The id of a lesson names its day, too, whatever the link calls it. If it is gone, the user is told when it is
  // opened.
  if (item.itemId.startsWith(lessonIdPrefix)) return item.itemId;
  const stores = [services.get(eventManagerKey), services.get(todoManagerKey)];
  // Shortly after the start the item may not have been read yet.
  await Promise.allSettled(stores.map(store => store.whenLoaded()));
  if (name === 'todo') return findTodoForLink(services, item);
  if (name === 'event') return findEventForWidgetLink(services, item);
  return findSpecialDayForLink(services, name, item);
}

function findTodoForLink(services: Services, { itemId, day }: LinkedItem): string | null {
  const todos = services.get(todoManagerKey);
  const todo =
    todos.getTodo(itemId) ??
    findLinked(todos.todos, itemId, ({ id }) => id) ??
    (day && findLinked(todos.todos, itemId, each => each.occurrenceKey(day)));
  if (!todo) return null;
  const id = day && !todo.start?.isSameDay(day) ? todo.occurrenceKey(day) : todo.id;
  return findItem(services, { id, kind: 'todo', categoryId: '' }) ? id : todo.id;
}

function findEventForWidgetLink(services: Services, { itemId, day }: LinkedItem): string | null {
  const events = services.get(eventManagerKey);
  if (!day) return findLinked(events.events, itemId, ({ id }) => id)?.id ?? null;
  const ofDay = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(day, day, { showHidden: true })
    .filter(({ kind }) => kind === 'event');
  const found =
    findLinked(ofDay, itemId, ({ id }) => id) ?? findLinked(ofDay, itemId, ({ id }) => events.seriesIdOf(id));
  return found?.id ?? null;
}

function findSpecialDayForLink(services: Services, name: string, { itemId }: LinkedItem): string | null {
  const kind = specialDayKindOf(name);
  const days = services.get(eventManagerKey).events.filter(({ specialData }) => specialData?.type === kind);
  return findLinked(days, itemId, ({ id }) => id)?.id ?? null;
}

/** Finds an item by its id, or by the number by which widgets know it. */
function findLinked<T>(items: readonly T[], linked: string, idOf: (item: T) => string): T | null {
  const number = /^\d+$/.test(linked) ? Number(linked) : null;
  return (
    items.find(item => idOf(item) === linked) ??
    items.find(item => widgetSnapshotItemId(idOf(item)) === number) ??
    null
  );
}
