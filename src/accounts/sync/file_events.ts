import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import {
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';

/** A file of a calendar server: an event, or a series with the days that were changed alone. */
interface CalendarFile {
  readonly href: string;
  readonly etag: string;
  readonly events: readonly CalendarEvent[];
}

/** The events of a file with their names at the server, which stay as they are once something of the file is stored. */
export function eventsOfFile(
  { href: listed, etag, events }: CalendarFile,
  stored: readonly CalendarEvent[] = [],
): readonly CalendarEvent[] {
  const href = stripComponentMarker(stored[0]?.remoteId ?? '') || listed;
  const isAlone = events.length === 1 && events[0]?.recurrenceId === '';
  return events.map((event, position) =>
    event.copyWith({ remoteId: isAlone ? href : icsComponentIdentity(href, event, position), etag }),
  );
}

/** The day of a series that an event in a file stands for, without its time: servers may write that in another way. */
export function dayInFile(event: CalendarEvent): string {
  const { remoteId } = event;
  // A changed day that has lost its series stands alone since it was sent.
  return remoteId !== '' && !hasComponentMarker(remoteId) ? '' : originalDayOf(event);
}

export function originalDayOf({ recurrenceId, recurrenceIdDate }: CalendarEvent): string {
  return recurrenceIdDate?.formatDateKey() ?? recurrenceId;
}
