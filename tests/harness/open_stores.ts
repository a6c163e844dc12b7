import { noEffects } from '../../src/app_state/effects.ts';
import { noUsageEvents } from '../../src/app_state/usage_events.ts';
import { CalendarCategory } from '../../src/events/calendars/calendar_category.ts';
import { seriesContext } from '../../src/events/series/fixtures/series.ts';
import { EventDatabase } from '../../src/events/store/event_database.ts';
import { EventManager } from '../../src/events/store/event_manager.ts';
import type { Device } from '../../src/platform/device.ts';
import { DayChanges } from '../../src/storage/day_changes.ts';
import { TodoManager } from '../../src/todos/changes/todo_manager.ts';
import { TodoDatabase, type TodoStorage } from '../../src/todos/store/todo_database.ts';
import { TodoTagManager } from '../../src/todos/store/todo_tag_manager.ts';

type StoreDevice = Pick<Device, 'databases' | 'clock'>;

/** Calendars in which there is every one that an event names. */
export const allCalendars = {
  findCalendarCategory: (id: string) => new CalendarCategory({ id, name: id, accountId: 'local' }),
  findAccount: () => null,
};

/** Opens the events of a device without the app around them: nothing follows a change. */
export async function openEventStore({ databases, clock }: StoreDevice): Promise<EventManager> {
  const events = new EventManager({
    changes: new DayChanges(clock),
    storage: new EventDatabase(databases),
    calendars: allCalendars,
    clock,
    effects: noEffects,
    usage: noUsageEvents,
  });
  await events.load();
  return events;
}

/** Opens the todos of a device in the same way. */
export async function openTodoStore(
  { databases, clock }: StoreDevice,
  storage: TodoStorage = new TodoDatabase(databases),
): Promise<TodoManager> {
  const todos = new TodoManager({
    storage,
    lists: { markListsUsed: async () => {} },
    tags: new TodoTagManager({ databases, clock }, noEffects),
    trackers: null,
    settings: { todoCustomSortEnabled: false },
    series: seriesContext,
    otherChanges: [],
    days: new DayChanges(clock),
    clock,
    effects: noEffects,
    usage: noUsageEvents,
  });
  await todos.load();
  return todos;
}
