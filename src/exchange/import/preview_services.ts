import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { CalendarPages, calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { ItemPanels, itemPanelsKey } from '../../calendar_ui/panel/item_panels.ts';
import { ItemEditors } from '../../editing/open/item_editors.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { defaultColor } from '../../events/calendars/calendar_category.ts';
import { CategoryFilter, categoryFilterKey } from '../../events/calendars/category_filter.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { calendarInSightKey } from '../../events/operations/calendar_in_sight.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { AgendaItems, agendaItemsKey } from '../../events/range/agenda_items.ts';
import { EventItemSource } from '../../events/range/event_item_source.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { DetachedEvents } from '../../events/store/detached_events.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { DayMarkSources, dayMarkSourcesKey } from '../../month_grid/cell/day_marks.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';

/**
 * The services of the app, but with a calendar that shows only the given events, also where their calendar is switched
 * off. What is done there by hand changes only the store from which they come.
 */
export function previewServices(
  services: Services,
  store: DetachedEvents,
  shown: { readonly events: readonly CalendarEvent[] },
): Services {
  const calendars = services.get(calendarAccountManagerKey);
  const agenda = new AgendaItems({
    changes: store.changes,
    otherChanges: [],
    calendars: {
      findCalendarCategory(id) {
        // A calendar that was deleted meanwhile hides nothing: the user has to choose another.
        return { color: calendars.findCalendarCategory(id)?.color ?? defaultColor, isEnabled: true };
      },
    },
    settings: services.get(appSettingsKey),
    expander: services.get(recurrenceExpanderKey),
    clock: services.get(deviceKey).clock,
  });
  agenda.addSource(new EventItemSource(shown));

  const own = new Services(services);
  const panels = new ItemPanels(own);
  return own
    .provide(eventManagerKey, store)
    .provide(dayChangesKey, store.changes)
    .provide(agendaItemsKey, agenda)
    .provide(categoryFilterKey, new CategoryFilter({ ...unknownCalendars, revision: new RevisionCounter() }))
    .provide(dayMarkSourcesKey, new DayMarkSources())
    .provide(calendarPagesKey, new CalendarPages())
    .provide(calendarInSightKey, { isOpen: true, showsDay: () => true, openDay() {} })
    .provide(itemPanelsKey, panels)
    .provide(itemOpenerKey, panels)
    .provide(itemEditorKey, new ItemEditors(own))
    .provide(presenterKey, new Presenter(services.get(openLayersKey)));
}

/** Calendars for events that are not stored: nobody waits to hear of their changes. */
export const unknownCalendars = { findCalendarCategory: () => null, findAccount: () => null };
