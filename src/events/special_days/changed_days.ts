import type { CalendarEvent } from '../model/calendar_event.ts';
import { replacedDate } from '../series/detached_exceptions.ts';

/**
 * A birthday or anniversary that no longer leaves out days which were only changed on their own: who gets a note for
 * this year's is still to be congratulated.
 */
export function withChangedDays(item: CalendarEvent, events: readonly CalendarEvent[]): CalendarEvent {
  const { exDates, icsUid, specialData } = item;
  if (!specialData || !exDates?.length || icsUid === '') return item;
  const changed = new Set(
    events.flatMap(event => (event.recurrence ? [] : (replacedDate(event, item)?.epochDay ?? []))),
  );
  const cancelled = exDates.filter(({ epochDay }) => !changed.has(epochDay));
  return cancelled.length < exDates.length ? item.copyWith({ exDates: cancelled }) : item;
}
