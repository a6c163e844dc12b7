import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { seriesUidOf } from '../series/detached_exceptions.ts';
import type { EventEdit } from '../store/event_edit.ts';
import { dayOfSeries } from './merge_event.ts';
import { mergeItem } from './merge_item.ts';

/**
 * Two devices may have changed the same day of a series alone, each without knowing whether the cloud had its own. Of the
 * two events the first one stays, with what was changed in the other. All devices come to the same.
 */
export function joinDoubledDays(
  edit: EventEdit,
  expander: RecurrenceExpander,
  events: readonly CalendarEvent[],
): void {
  const days = events
    .filter(event => event.remoteId !== '' && !event.recurrence && seriesUidOf(event) !== event.icsUid)
    .toSorted((one, other) => Number(one.remoteId) - Number(other.remoteId));
  const known = new Map<string, CalendarEvent>();
  for (const day of days) {
    const name = `${day.categoryId} ${day.icsUid}`;
    const first = known.get(name);
    const previous = first && dayOfSeries(events, first);
    if (!previous) {
      known.set(name, day);
      continue;
    }
    const { id, remoteId } = first;
    const joined = mergeItem(expander, { mine: day, theirs: first, previous }).copyWith({ id, remoteId });
    edit.saveEvent(id, () => joined);
    edit.deleteEvent(day.id);
    known.set(name, joined);
  }
}
