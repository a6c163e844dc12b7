import type { Services } from '../../app_state/services.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { destinationOfEvents } from '../store/queueable_events.ts';
import { editedFields } from './edited_fields.ts';

// A linked series for whose rhythm the app has no rule, such as the last workday of each month, is stored day by day.
// Its server knows it as one series that goes on beyond the last stored day. What is done to all stored days is done to
// that series.

type Texts = Partial<Pick<CalendarEvent, 'title' | 'description' | 'location'>>;

/** The stored days of such a series, the first one first. None for other events. */
export function singleDaysOf(services: Services, { id }: CalendarEvent): readonly CalendarEvent[] {
  const events = services.get(eventManagerKey);
  const event = events.getEvent(id);
  if (!event?.recurrenceId || !event.remoteId) return [];
  const destination = destinationOfEvents(services.get(calendarAccountManagerKey), event.categoryId);
  const family = events.eventsOfCategory(event.categoryId).filter(({ icsUid }) => icsUid === event.icsUid);
  const isDayByDay = family.length > 1 && family.every(({ recurrenceId }) => recurrenceId !== '');
  const isLinked = destination !== null && destination !== 'cloud';
  if (!isDayByDay || !isLinked) return [];
  return family.toSorted((a, b) => (a.start?.epochDay ?? 0) - (b.start?.epochDay ?? 0));
}

/** What an edit has changed, if that is nothing but texts. Other times can only be those of one day. */
export function onlyTexts(before: CalendarEvent, after: CalendarEvent): Texts | null {
  const { title, description, location, ...others } = editedFields(before, after);
  const texts = Object.entries({ title, description, location }).filter(([, text]) => text !== undefined);
  return texts.length > 0 && Object.keys(others).length === 0 ? Object.fromEntries(texts) : null;
}

/** Changes texts of all these days. Null deletes the days. */
export async function changeAllDays(
  services: Services,
  days: readonly CalendarEvent[],
  changes: Texts | null,
): Promise<void> {
  await services.get(eventManagerKey).change(edit => {
    for (const { id } of days) {
      if (changes) edit.saveEvent(id, day => day.copyWith(changes));
      else edit.deleteEvent(id);
    }
  });
}
