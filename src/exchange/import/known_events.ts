import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { ownUidOf } from '../../events/series/detached_exceptions.ts';

/** Which events a calendar has already, by what names them in files: their uid, and the day of a series. */
export class KnownEvents {
  private readonly names: ReadonlySet<string>;

  constructor(stored: readonly CalendarEvent[]) {
    this.names = new Set(stored.map(nameInCalendar));
  }

  has(event: CalendarEvent): boolean {
    return this.names.has(nameInCalendar(event));
  }
}

/** What was made here leaves with its id for a uid. */
function nameInCalendar(event: CalendarEvent): string {
  return JSON.stringify([event.categoryId, ownUidOf(event)]);
}
