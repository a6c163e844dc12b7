import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { occurrencesOf } from '../../events/range/occurrences.ts';
import { ownUidOf } from '../../events/series/detached_exceptions.ts';

/** Which events a calendar has already. */
export class KnownEvents {
  private readonly names: ReadonlySet<string>;
  private readonly byTitle = new Map<string, CalendarEvent[]>();

  constructor(
    stored: readonly CalendarEvent[],
    private readonly expander: RecurrenceExpander,
  ) {
    // What was made here leaves with its id for a uid.
    this.names = new Set(stored.flatMap(event => [event.id, ownUidOf(event)].map(uid => keyOf(event, uid))));
    for (const event of stored) {
      const key = keyOf(event, event.title.trim());
      const others = this.byTitle.get(key);
      if (others) others.push(event);
      else this.byTitle.set(key, [event]);
    }
  }

  has(event: CalendarEvent): boolean {
    if (event.icsUid === '') return this.takesPlace(event);
    const uid = ownUidOf(event);
    // Of a series without a rule for other programs, the days leave alone: "ID__2027-03-21".
    const [, seriesId] = /^(.+)__\d{4}-\d\d-\d\d/.exec(uid) ?? [];
    return [uid, seriesId].some(id => id !== undefined && this.names.has(keyOf(event, id)));
  }

  /** Tables and some files have no uids: then the same title at the same time is the same event. */
  private takesPlace(event: CalendarEvent): boolean {
    const { epochDay = 0 } = event.deviceStart() ?? {};
    const time = timeText(event, event);
    return (this.byTitle.get(keyOf(event, event.title.trim())) ?? []).some(
      other =>
        (other.recurrence !== null || event.recurrence === null) &&
        occurrencesOf(other, { first: epochDay, last: epochDay }, this.expander).some(
          occurrence => timeText(other, occurrence) === time,
        ),
    );
  }
}

function keyOf({ categoryId }: CalendarEvent, name: string): string {
  return JSON.stringify([categoryId, name]);
}

/** On the clock of the device. */
function timeText(event: CalendarEvent, { start, end }: Pick<CalendarEvent, 'start' | 'end'>): string {
  const times = [event.deviceStart(start), event.deviceEnd(end ?? start)];
  return `${times.map(time => time?.asWall().toIso().slice(0, 16)).join()} ${event.allDay}`;
}
