/*
 * Looks up the services that an edit of a series works with and bundles them into one object, so
 * that callers need not fetch each by its key.
 */
import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import { eventManagerKey } from '../store/event_manager.ts';

/** What every change of a series of events takes. */
export function seriesNeedsOf(services: Services) {
  // `changeEventDay` spreads this object, adds `onLeftBehind` and hands the result whole to
  // `editEventSeries`, so these property names must match what is read there.
  return {
    expander: services.get(recurrenceExpanderKey),
    statutoryDays: services.get(statutoryDayTableKey),
    events: services.get(eventManagerKey),
    calendars: services.get(calendarAccountManagerKey),
  };
}
