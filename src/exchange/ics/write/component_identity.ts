import type { CalendarEvent } from '../../../events/model/calendar_event.ts';

// On a calendar server, a series and its changed days lie in one file. Here each is an event of its own, and its remote
// id is the address of the file with a marker and what names the event in it.

const marker = '#cvcal-component=';

/** The remote id of one event among several in a file. `position` tells those apart that have no uid. */
export function icsComponentIdentity(href: string, event: CalendarEvent, position = 0): string {
  const uid = event.icsUid.trim() || `NO-UID-${position}`;
  const recurrenceId = event.recurrenceId.trim();
  const identity = `UID:${uid}${recurrenceId && `;RECURRENCE-ID:${recurrenceId}`}`;
  return `${href}${marker}${encodeURIComponent(identity)}`;
}

/** The address of the file. */
export function stripComponentMarker(href: string): string {
  return href.split(marker, 1)[0] ?? '';
}

/** What names the event in its file; null when it is alone there. */
export function componentOf(
  remoteId: string,
): { readonly uid: string; readonly recurrenceId: string } | null {
  if (!hasComponentMarker(remoteId)) return null;
  const identity = decodeURIComponent(remoteId.slice(remoteId.indexOf(marker) + marker.length));
  const [, uid = '', recurrenceId = ''] = /^UID:(.*?)(?:;RECURRENCE-ID:(.*))?$/s.exec(identity) ?? [];
  return { uid, recurrenceId };
}

/** Whether other events lie in the same file. */
export function hasComponentMarker(href: string): boolean {
  return href.includes(marker);
}
