import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { replacedDate } from '../../events/series/detached_exceptions.ts';
import { sameDayIn } from '../../events/series/reschedule_series.ts';
import { hasSameDaysLeft } from '../../exchange/ics/edit/edit_times.ts';
import { isSameInFile } from '../../exchange/ics/edit/write_event.ts';
import { uidOf } from './families.ts';

/** An event as its server has it, and as it is known here. */
interface ReadAgain {
  readonly read: CalendarEvent;
  readonly known: CalendarEvent | null;
}

/** Which events these are. A changed day is another one by name once its series has moved. */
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

/** Whether a server says of these events what is known of them, and of no others. */
export function isAsKnown(
  expander: RecurrenceExpander,
  read: readonly CalendarEvent[],
  known: readonly CalendarEvent[],
): boolean {
  // Some versions stay the same when a day is cancelled.
  const isSameVersion = (event: CalendarEvent, before: CalendarEvent) =>
    before.etag !== '' && before.etag === event.etag && hasSameDaysLeft(event, before);
  const isSame = ({ read: event, known: before }: ReadAgain) =>
    before && (isSameVersion(event, before) || isSameInFile(event, before));
  const pairs = readAgain(expander, read, known);
  const found = pairs.filter(pair => pair.known);
  // Of a series that is stored day by day, some more have come since.
  const isDayByDay = known.every(({ recurrenceId }) => recurrenceId !== '');
  return found.length === known.length && (isDayByDay ? found : pairs).every(isSame);
}
