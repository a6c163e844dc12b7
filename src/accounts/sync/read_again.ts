import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { isWhole, replacedDate, uidOf } from '../../events/series/detached_exceptions.ts';
import { usualDay } from '../../events/series/over_theirs.ts';
import { sameDayIn } from '../../events/series/reschedule_series.ts';
import { hasSameDaysLeft } from '../../exchange/ics/edit/edit_times.ts';
import { isSameInFile } from '../../exchange/ics/edit/write_event.ts';
import type { Group } from './families.ts';

/** An event as its server has it, and as it is known here. */
interface ReadAgain {
  readonly read: CalendarEvent;
  readonly known: CalendarEvent | null;
}

/** Finds out which known event each is that was read. A changed day has another name once its series has moved. */
export function readAgain(
  expander: RecurrenceExpander,
  read: readonly CalendarEvent[],
  known: readonly CalendarEvent[],
): readonly ReadAgain[] {
  const left = new Set(known);
  const seriesOf = (events: readonly CalendarEvent[], day: CalendarEvent) =>
    events.find(event => event.recurrence && event.recurrenceId === '' && uidOf(event) === uidOf(day));
  const take = (isMeant: (event: CalendarEvent) => boolean) => {
    const found = [...left].find(isMeant) ?? null;
    if (found) left.delete(found);
    return found;
  };
  return read.map(event => {
    const own = (one: CalendarEvent) => uidOf(one) === uidOf(event);
    if (event.recurrenceId === '') {
      return { read: event, known: take(one => own(one) && one.recurrenceId === '') };
    }
    const [now, before] = [seriesOf(read, event), seriesOf(known, event)];
    const date = now ? replacedDate(event, now) : event.recurrenceIdDate;
    const day = now && before && date ? sameDayIn(expander, before, now, date) : date;
    const isSameDay = (one: CalendarEvent) => {
      const other = before ? replacedDate(one, before) : one.recurrenceIdDate;
      return one.recurrenceId === event.recurrenceId || (day !== null && other?.isSameDay(day) === true);
    };
    return { read: event, known: take(one => own(one) && one.recurrenceId !== '' && isSameDay(one)) };
  });
}

/** Which of the states of a group its server has. Null: others have changed it. */
export function stateThere(
  expander: RecurrenceExpander,
  states: Group['states'],
  read: readonly CalendarEvent[],
): readonly CalendarEvent[] | null {
  const isThere = (events: readonly CalendarEvent[]) =>
    events.length > 0 ? isAsKnown(expander, read, events) : read.length === 0;
  return statesAsTold(states, read).find(isThere) ?? null;
}

/** The states as this server would tell them: some leave out a changed day that is as usual in its series. */
export function statesAsTold(states: Group['states'], read: readonly CalendarEvent[]): Group['states'] {
  const isOn = (date: DateTime) => (day: DateTime | null) => day?.isSameDay(date) === true;
  const there = read.find(isWhole);
  if (!there) return states;
  const told = [...read.map(({ recurrenceIdDate }) => recurrenceIdDate), ...(there.exDates ?? [])];
  return states.map(events => {
    const series = events.find(isWhole) ?? there;
    const untold = events.filter(event => {
      const { recurrenceIdDate: date } = event;
      return date && !told.some(isOn(date)) && isSameInFile(usualDay(series, date), event);
    });
    const isTold = (date: DateTime) => !untold.some(({ recurrenceIdDate }) => isOn(date)(recurrenceIdDate));
    return events
      .filter(event => !untold.includes(event))
      .map(event => (event === series ? event.copyWith({ exDates: event.exDates?.filter(isTold) }) : event));
  });
}

/** Whether both say the same at the same place, or are gone. */
export function isSameThere(one: CalendarEvent | null, other: CalendarEvent | null): boolean {
  return one && other ? placeOf(one) === placeOf(other) && isSameInFile(one, other) : one === other;
}

/** Names the file of an event, and which of its events it is. */
function placeOf({ categoryId, icsUid, recurrenceId }: CalendarEvent): string {
  return [categoryId, icsUid, recurrenceId].join(' ');
}

/** Whether a server says of these events what is known of them, and of no others. */
function isAsKnown(
  expander: RecurrenceExpander,
  read: readonly CalendarEvent[],
  known: readonly CalendarEvent[],
): boolean {
  // Some servers keep the version of a series when a day is cancelled.
  const isSameVersion = (event: CalendarEvent, before: CalendarEvent) =>
    before.etag !== '' && before.etag === event.etag && hasSameDaysLeft(event, before);
  const isSame = ({ read: event, known: before }: ReadAgain) =>
    before && (isSameVersion(event, before) || isSameInFile(event, before));
  const pairs = readAgain(expander, read, known);
  const found = pairs.filter(pair => pair.known);
  // A series that is stored day by day may have got more days since.
  const isDayByDay = known.every(({ recurrenceId }) => recurrenceId !== '');
  return found.length === known.length && (isDayByDay ? found : pairs).every(isSame);
}
