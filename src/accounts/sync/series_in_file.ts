import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { noLink } from '../../events/series/detached_exceptions.ts';
import { nameOfDeletedDay } from '../../exchange/ics/edit/edit_ics_text.ts';
import { type EventName, nameInFile } from '../../exchange/ics/edit/event_file.ts';

/** A changed day whose series is gone, with a name that it gets on all machines of the user. */
export function withoutSeries(day: CalendarEvent): CalendarEvent {
  const { uid, recurrenceId } = nameInFile(day);
  return day.copyWith({ ...noLink, icsUid: `${uid}-${recurrenceId}`.replace(/[^\w-]+/g, '-') });
}

/** What a file calls a deleted event now: its series may have moved since, and have taken it along. Null when it is gone. */
export function nameNow(text: string, name: EventName, events: readonly CalendarEvent[]): EventName | null {
  if (name.recurrenceId === '') return name;
  const family = events.filter(({ icsUid, remoteId }) => icsUid === name.uid && remoteId !== '');
  const series = family.find(({ recurrenceId }) => recurrenceId === '');
  return series ? nameOfDeletedDay(text, name, series, family) : name;
}
