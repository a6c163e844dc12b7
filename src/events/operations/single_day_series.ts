import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { editedFields } from './edited_fields.ts';

// A linked series for whose rhythm the app has no rule, such as the last workday of each month, is stored day by day. Its
// server knows it as one, also beyond the last day that is stored.

/**
 * Gives the event by which the server of such days knows all of their series; null where it cannot be told. It comes from a
 * folder further up.
 */
export const wholeSeriesKey = new ServiceKey<(days: readonly CalendarEvent[]) => CalendarEvent | null>(
  'wholeSeries',
);

type Texts = Partial<Pick<CalendarEvent, 'title' | 'description' | 'location'>>;

/** The days of such a series, the first one first. None for other events. */
export function singleDaysOf(services: Services, { id }: CalendarEvent): readonly CalendarEvent[] {
  const events = services.get(eventManagerKey);
  const event = events.getEvent(id);
  if (!event?.recurrenceId || !event.remoteId) return [];
  const family = events.eventsOfCategory(event.categoryId).filter(({ icsUid }) => icsUid === event.icsUid);
  const isDayByDay = family.length > 1 && family.every(({ recurrenceId }) => recurrenceId !== '');
  const days = family.toSorted((a, b) => (a.start?.epochDay ?? 0) - (b.start?.epochDay ?? 0));
  return isDayByDay && services.find(wholeSeriesKey)?.(days) ? days : [];
}

/** What an edit has changed, if that is nothing but texts. Other times can only be those of one day. */
export function onlyTexts(before: CalendarEvent, after: CalendarEvent): Texts | null {
  const { title, description, location, ...others } = editedFields(before, after);
  const texts = Object.entries({ title, description, location }).filter(([, text]) => text !== undefined);
  return texts.length > 0 && Object.keys(others).length === 0 ? Object.fromEntries(texts) : null;
}

/** Null deletes all of them. */
export async function changeAllDays(
  services: Services,
  days: readonly CalendarEvent[],
  changes: Texts | null,
): Promise<void> {
  const [first, ...others] = days;
  const whole = services.get(wholeSeriesKey)(days);
  if (!first || !whole) return;
  const events = services.get(eventManagerKey);
  const here = { sync: false, touch: false } as const;
  await events.change(edit => {
    edit.saveEvent(first.id, () => whole, here);
    for (const { id } of others) {
      if (changes) edit.saveEvent(id, day => day.copyWith(changes), here);
      else edit.deleteEvent(id, here);
    }
  });
  // The server hears of the series alone.
  if (changes) await events.saveEvent(first.id, event => event.copyWith(changes));
  else await events.deleteEvent(first.id);
}
