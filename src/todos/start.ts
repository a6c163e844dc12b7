import { appMomentsKey } from '../app_state/app_moments.ts';
import { deviceKey, tickerKey } from '../app_state/device_services.ts';
import { changeEffectsKey, fetchForChange } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { statutoryDayTableKey } from '../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../calendar_core/recurrence/recurrence_expander.ts';
import { timeZoneHelperKey } from '../calendar_core/time/time_zone_helper.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { todoTrackersKey } from '../events/model/todo_trackers.ts';
import { movableTodosKey } from '../events/operations/movable_todos.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import { readAhead } from '../events/range/read_ahead.ts';
import { todoTicksKey } from '../events/todo_toggle/todo_ticks.ts';
import { itemReminders } from '../reminders/plan/item_reminders.ts';
import { notificationManagerKey } from '../reminders/plan/notification_manager.ts';
import { warmUpCompletionSound } from '../reminders/sounds/completion_sound.ts';
import { dayChangesKey } from '../storage/day_changes.ts';
import { TodoCompletion } from './actions/todo_completion.ts';
import { syncedTodos } from './changes/synced_todos.ts';
import { TodoManager, todoManagerKey } from './changes/todo_manager.ts';
import { CurrentTodoFilter, currentTodoFilterKey } from './filter/current_todo_filter.ts';
import { storeSentTodos } from './page/sent_todos.ts';
import { syncedTodoLists, syncedTodoTags } from './store/synced_labels.ts';
import { TodoAccountStore, todoAccountStoreKey } from './store/todo_account_store.ts';
import { TodoDatabase } from './store/todo_database.ts';
import { TodoTagManager, todoTagManagerKey } from './store/todo_tag_manager.ts';

/**
 * Each call builds new stores and adds their sources and sync kinds again, so it belongs once to a
 * set of services.
 */
export function startTodos(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);

  const accounts = new TodoAccountStore(device, effects);
  const tags = new TodoTagManager(device, effects);
  const statutoryDays = services.get(statutoryDayTableKey);
  const todos = new TodoManager({
    storage: new TodoDatabase(device.databases),
    lists: accounts,
    tags,
    trackers: services.find(todoTrackersKey),
    settings,
    series: { expander: services.get(recurrenceExpanderKey), statutoryDays },
    otherChanges: [
      services.get(tickerKey).days,
      services.get(timeZoneHelperKey).changes,
      statutoryDays.revision,
    ],
    days: services.get(dayChangesKey),
    clock: device.clock,
    effects,
    usage: services.get(usageEventsKey),
  });
  services.get(agendaItemsKey).addSource(readAhead(todos, { itemsBetween: () => todos.todos }));
  services.get(notificationManagerKey).addSource(
    itemReminders(services, {
      kind: 'todo',
      items: () => todos.todos,
      whenLoaded: () => todos.whenLoaded(),
    }),
  );

  services
    .provide(todoAccountStoreKey, accounts)
    .provide(todoTagManagerKey, tags)
    .provide(todoManagerKey, todos)
    .provide(currentTodoFilterKey, new CurrentTodoFilter(settings, accounts, tags));
  services.provide(todoTicksKey, new TodoCompletion(services)).provide(movableTodosKey, {
    async changeTodo(id, change) {
      const { changeTodo } = await fetchForChange(services, () => import('./actions/save_todo.ts'));
      const todo = todos.getTodo(id);
      return todo ? changeTodo(services, todo, { isRescheduled: true, change }) : 'gone';
    },
  });
  const queue = services.get(syncQueueManagerKey);
  // Kept in one object because the queue and `joinCloud` have to work with the same two kinds;
  // building them twice would give each its own.
  const synced = { lists: syncedTodoLists(accounts), tags: syncedTodoTags(tags) };
  queue.addKind(synced.lists);
  queue.addKind(synced.tags);
  queue.addKind(syncedTodos(todos, accounts, tags));
  // Only defined here. The cloud module is loaded when the 'CloudTodos' entry of `later` runs.
  const joinCloud = async () => (await import('./cloud/join_cloud.ts')).joinCloud(services, synced);
  const moments = services.get(appMomentsKey);
  moments.join('CompletionSound', { started: () => warmUpCompletionSound(services) });
  moments.join('SentTodos', { started: () => storeSentTodos(services) });
  // The first page that lists todos finds them in order.
  moments.join('SortedTodos', { started: () => todos.sortedTodos() });
  moments.join('TrackingOutbox', { started: () => todos.processTrackingActions() });
  // Loading a module ahead is enough, as it is evaluated once: after 'SaveTodo' has run, the
  // import in `changeTodo` above gets the same module without loading it again.
  const later = [
    { label: 'CloudTodos', run: joinCloud },
    // The first todo that is ticked or dragged finds these loaded.
    { label: 'TodoPresses', run: () => import('./actions/todo_presses.ts') },
    { label: 'SaveTodo', run: () => import('./actions/save_todo.ts') },
  ];
  return { stores: [accounts, tags], dayStores: [todos], later };
}
