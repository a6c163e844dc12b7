import { defaultCategoryId } from '../calendars/built_in_calendars.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { inStep } from '../model/sync_record.ts';
import { noLink, uidOf } from '../series/detached_exceptions.ts';
import { exDatesWith } from '../series/exclusion_dates.ts';
import type { EventEdit } from './event_edit.ts';

const here = { sync: false, touch: false } as const;

/**
 * Gives up a change that the event's server has not taken: the event is again as the server has it. One that was made
 * here and that nobody else has goes into the app's own calendar.
 */
export function giveUpChange(
  edit: EventEdit,
  events: readonly CalendarEvent[],
  { id, previous }: { readonly id: string; readonly previous: CalendarEvent | null },
): void {
  if (previous) {
    const waiting = daysOf(previous, events).filter(({ remoteId }) => remoteId === '');
    const dates = waiting.flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []);
    const exDates = dates.length > 0 ? exDatesWith(previous, ...dates) : previous.exDates;
    edit.addEvent(previous.copyWith({ ...inStep, exDates }), here);
    return;
  }
  const event = edit.getEvent(id);
  if (!event) return;
  const date = event.recurrenceIdDate;
  const series = date && events.find(one => one.recurrence && daysOf(one, [event]).length > 0);
  if (event.remoteId !== '') {
    // Without an etag, the next fetch brings the event as the server has it.
    edit.saveEvent(id, one => one.copyWith({ ...inStep, etag: '' }), here);
  } else if (series) {
    edit.deleteEvent(id, { sync: false });
    const withDay = ({ exDates }: CalendarEvent) => exDates?.filter(day => !day.isSameDay(date)) ?? null;
    edit.saveEvent(series.id, one => one.copyWith({ exDates: withDay(one) }), here);
  } else edit.saveEvent(id, asOwn, { touch: false });
}

/** The event in the app's own calendar, without what ties it to another server. */
export function asOwn(event: CalendarEvent): CalendarEvent {
  return event.copyWith({
    ...noLink,
    categoryId: defaultCategoryId,
    remoteId: '',
    etag: '',
    googleSyncedRecurrenceFingerprint: null,
    ...inStep,
  });
}

/** The days of an outside series that were changed alone. */
function daysOf(series: CalendarEvent, events: readonly CalendarEvent[]): readonly CalendarEvent[] {
  const uid = uidOf(series);
  return events.filter(
    ({ recurrenceIdDate, icsUid, categoryId }) =>
      recurrenceIdDate !== null && icsUid === uid && categoryId === series.categoryId,
  );
}
