/*
 * Builds the calendars, the events and the agenda that shows them, and provides them to the rest
 * of the app. The services read along the way must have been provided before. Changes to events
 * reach the agenda through one shared record of changed days, while settings, holidays and the
 * like reach it through their own notifiers. At the end the sync queue learns the kinds it
 * handles, and work for after the start is registered or returned to the caller.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { dataNoticesKey } from '../app_state/data_notices.ts';
import { deviceKey, tickerKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../app_state/usage_events.ts';
import { ChangeNotifier, type Listenable } from '../base/change/change_notifier.ts';
import { statutoryDayTableKey } from '../calendar_core/days/statutory_day_table.ts';
import { holidayManagerKey } from '../calendar_core/festivals/holiday_manager.ts';
import { recurrenceExpanderKey } from '../calendar_core/recurrence/recurrence_expander.ts';
import { timeZoneHelperKey } from '../calendar_core/time/time_zone_helper.ts';
import { syncQueueManagerKey } from '../cloud/queue/sync_queue_manager.ts';
import { DayChanges, dayChangesKey } from '../storage/day_changes.ts';
import { CalendarAccountManager, calendarAccountManagerKey } from './calendars/calendar_account_manager.ts';
import { calendarActionsKey } from './calendars/calendar_actions.ts';
import { CategoryFilter, categoryFilterKey } from './calendars/category_filter.ts';
import { recoverLostCalendars } from './calendars/recover_calendars.ts';
import { SyncMarks, syncMarksKey } from './calendars/sync_marks.ts';
import { syncedCategories } from './calendars/synced_categories.ts';
import { AgendaItems, agendaItemsKey } from './range/agenda_items.ts';
import { BuiltInDays } from './range/built_in_days.ts';
import {
  BuiltInEventReminderStore,
  builtInEventReminderStoreKey,
} from './range/built_in_event_reminder_store.ts';
import { EventItemSource } from './range/event_item_source.ts';
import { HighlightedOccurrence, highlightedOccurrenceKey } from './range/highlighted_occurrence.ts';
import { readAhead } from './range/read_ahead.ts';
import { EventDatabase } from './store/event_database.ts';
import { EventManager, eventManagerKey } from './store/event_manager.ts';
import { syncedEvents } from './store/synced_events.ts';

export function startEvents(services: Services): FolderStart {
  const device = services.get(deviceKey);
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);
  const holidays = services.get(holidayManagerKey);

  // The event manager, the agenda and the year watcher must all get this same object. With one of
  // their own, the agenda would not hear of what the manager reports.
  const changes = new DayChanges(device.clock);
  const calendars = new CalendarAccountManager(device, effects);
  const events = new EventManager({
    storage: new EventDatabase(device.databases),
    changes,
    calendars,
    clock: device.clock,
    effects,
    usage: services.get(usageEventsKey),
  });
  const builtInReminders = new BuiltInEventReminderStore(device.preferences);

  // The other changes alter what is shown without an event being written, so the changed days
  // alone would miss them.
  const agenda = new AgendaItems({
    changes,
    otherChanges: [
      settings.calendarDisplayRevision,
      calendars.revision,
      holidays.revision,
      services.get(statutoryDayTableKey).revision,
      builtInReminders.revision,
      services.get(timeZoneHelperKey).changes,
      newYears(services, changes),
    ],
    calendars,
    settings,
    expander: services.get(recurrenceExpanderKey),
    clock: device.clock,
  });
  // Both sources are added before the agenda is provided, so whoever gets it finds stored events
  // and built-in days together.
  agenda.addSource(readAhead(events, new EventItemSource(events)));
  agenda.addSource(new BuiltInDays(holidays, builtInReminders));

  services
    .provide(dayChangesKey, changes)
    .provide(calendarAccountManagerKey, calendars)
    .provide(eventManagerKey, events)
    .provide(calendarActionsKey, {})
    .provide(syncMarksKey, new SyncMarks())
    .provide(categoryFilterKey, new CategoryFilter(calendars))
    .provide(builtInEventReminderStoreKey, builtInReminders)
    .provide(agendaItemsKey, agenda)
    .provide(highlightedOccurrenceKey, new HighlightedOccurrence(device.clock));
  const queue = services.get(syncQueueManagerKey);
  // The queue and the cloud part share this one object, so it must not be built twice.
  const synced = syncedCategories(calendars, events);
  queue.addKind(synced);
  queue.addKind(syncedEvents(events, calendars));
  // The module is loaded only when this runs, which keeps it out of the start itself.
  const joinCloud = async () => (await import('./cloud/join_cloud.ts')).joinCloud(services, synced);
  const moments = services.get(appMomentsKey);
  moments.join('LostCalendars', {
    async started() {
      const { length } = await recoverLostCalendars(calendars, events);
      // Usually nothing was lost, and then no notice is given.
      if (length === 0) return;
      const sentence = `日历列表曾经损坏，已找回 ${length} 个日历中的日程`;
      services.get(dataNoticesKey).tell('calendars', sentence);
    },
  });
  moments.join('CalendarDeleter', {
    async started() {
      const { calendarDeleter } = await import('./calendars/calendar_deleter.ts');
      // The cleanup asks the queue which deletions still wait. Before the queue is loaded, a
      // waiting one could look as if there were none.
      await queue.whenLoaded();
      await calendarDeleter(services).cleanupCategories(id => queue.waitingDeletion('category', id) !== null);
    },
  });
  const later = [
    { label: 'CloudEvents', run: joinCloud },
    // Fetched ahead, so that the first item that is dragged need not wait for it.
    { label: 'MoveOccurrence', run: () => import('./operations/move_occurrence.ts') },
  ];
  return { stores: [calendars, builtInReminders], dayStores: [events], later };
}

/**
 * Notifies when a new year begins, since titles count the years. On any other new day pages look anew, but what is
 * known of the items stays.
 */
function newYears(services: Services, changes: DayChanges): Listenable {
  const { clock } = services.get(deviceKey);
  const changed = new ChangeNotifier();
  // Kept between ticks, because a tick is judged by comparing its year with that of the one
  // before.
  let { year } = clock.today;
  // From 31 December 2026 to 1 January 2027 the years differ and listeners are notified. From 1 to
  // 2 January they are equal and only the day changes report.
  services.get(tickerKey).days.listen(() => {
    if (clock.today.year === year) changes.report();
    else changed.notify();
    // Must follow the comparison. Left out, every later day of the new year would count as a new
    // year again.
    year = clock.today.year;
  });
  return changed;
}
