/*
 * Builds the managers of calendars, events, holidays and reminders, wires them to each other and
 * registers them in the services. Control runs from the basic parts to those built on them, ending
 * with the agenda, which draws on nearly all of them. Parts that share data are handed the same
 * instance, so a change made through one is seen by the others. Settings, change effects, usage
 * events and the ticker must have been provided before, as they are looked up here.
 */
import { tickerKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { StatutoryDayTable, statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { DayLabels, dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { HolidayManager, holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import {
  RecurrenceExpander,
  recurrenceExpanderKey,
} from '../../calendar_core/recurrence/recurrence_expander.ts';
import { TimeZoneHelper, timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import {
  CalendarAccountManager,
  calendarAccountManagerKey,
} from '../../events/calendars/calendar_account_manager.ts';
import { CalendarDeleter, calendarDeleterKey } from '../../events/calendars/calendar_deleter.ts';
import { AgendaItems, agendaItemsKey } from '../../events/range/agenda_items.ts';
import { BuiltInDays } from '../../events/range/built_in_days.ts';
import {
  BuiltInEventReminderStore,
  builtInEventReminderStoreKey,
} from '../../events/range/built_in_event_reminder_store.ts';
import { EventItemSource } from '../../events/range/event_item_source.ts';
import { EventDatabase } from '../../events/store/event_database.ts';
import { EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import type { Device } from '../../platform/device.ts';

/** One shared instance for each kind of data, not yet started: a screen finds its manager also when that fails. */
export function createManagers(device: Device, services: Services) {
  const { databases, clock } = device;
  const settings = services.get(appSettingsKey);
  const effects = services.get(changeEffectsKey);
  const usage = services.get(usageEventsKey);

  // The order of these constants matters: later ones take earlier ones in their constructors, as
  // the event manager takes the calendars.
  const timeZoneHelper = new TimeZoneHelper(device.timeZone, clock);
  const statutoryDays = new StatutoryDayTable();
  const holidays = new HolidayManager(databases);
  // Shares its table of statutory days with the day labels and the agenda's list of changes. A
  // second table would let recurrences and labels disagree.
  const expander = new RecurrenceExpander(statutoryDays);
  // The same instance goes to the event manager, the deleter and the agenda, so they agree on
  // which calendars exist.
  const calendars = new CalendarAccountManager(device, effects);
  const events = new EventManager({
    storage: new EventDatabase(databases),
    calendars,
    clock,
    effects,
    usage,
  });
  // Needs both managers, since it works across calendars and their events. It gets the same
  // `effects` as they do.
  const calendarDeleter = new CalendarDeleter(calendars, events, effects);
  const builtInReminders = new BuiltInEventReminderStore(device.preferences);

  // Changes of events are passed apart from the rest. `otherChanges` gathers what else can alter
  // the agenda without an event being touched: display settings, calendars, holidays, statutory
  // days, built-in reminders, the time zone and the ticker's days. A new source that depends on
  // something else needs its signal added there.
  const agenda = new AgendaItems({
    changes: events.changes,
    otherChanges: [
      settings.calendarDisplayRevision,
      calendars.revision,
      holidays.revision,
      statutoryDays.revision,
      builtInReminders.revision,
      timeZoneHelper.changes,
      services.get(tickerKey).days,
    ],
    calendars,
    settings,
    expander,
    clock,
  });
  // The agenda is given its items through sources: the stored events here, the built-in days next.
  // Both are added before the agenda is provided, so whoever looks it up finds it complete.
  agenda.addSource(new EventItemSource(events));
  agenda.addSource(new BuiltInDays(holidays, builtInReminders));

  // The event database and the two sources get no key of their own. They stay behind the event
  // manager and the agenda.
  services
    .provide(timeZoneHelperKey, timeZoneHelper)
    .provide(statutoryDayTableKey, statutoryDays)
    .provide(holidayManagerKey, holidays)
    .provide(dayLabelsKey, new DayLabels(settings, statutoryDays, holidays))
    .provide(recurrenceExpanderKey, expander)
    .provide(calendarAccountManagerKey, calendars)
    .provide(eventManagerKey, events)
    .provide(calendarDeleterKey, calendarDeleter)
    .provide(builtInEventReminderStoreKey, builtInReminders)
    .provide(agendaItemsKey, agenda);
  // Hands back a part of what was built. The expander, the statutory days, the day labels and the
  // agenda are reached through the services.
  return { timeZoneHelper, holidays, calendars, events, calendarDeleter, builtInReminders };
}
