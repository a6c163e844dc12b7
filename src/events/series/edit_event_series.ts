import type { DateTime } from '../../base/time/date_time.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { ChangeOptions, EventEdit } from '../store/event_edit.ts';
import type { OccurrenceChange } from './change_occurrence.ts';
import { type EventSeriesContext, isOutside } from './detached_exceptions.ts';
import { changeEventOccurrence, removeEventDays, removeEventOccurrence } from './event_series.ts';
import type { SeriesWrites } from './series_item.ts';
import { unheldRhythm } from './unheld_repeat.ts';

// Where the series of events are changed from outside this folder; for todos it is todo_series.ts.

interface SeriesNeeds extends Omit<EventSeriesContext, 'events'> {
  /** The store itself, not its list: until the change has its turn, others may be stored. */
  readonly events: Pick<EventSeriesContext, 'events'>;
  /** Hears which days that were changed alone have not gone along. */
  readonly onLeftBehind?: ((days: readonly DateTime[]) => void) | undefined;
}

interface SeriesDay extends Omit<OccurrenceChange<CalendarEvent>, 'series' | 'edit'> {
  readonly seriesId: string;
}

/** Edits or moves a day of an event, the later ones too or all of them. False when the event is gone. */
export function editEventSeries(
  edit: EventEdit,
  needs: SeriesNeeds,
  { seriesId, ...day }: SeriesDay,
  change: OccurrenceChange<CalendarEvent>['edit'],
): boolean {
  return applyTo(edit, needs, seriesId, (series, context) =>
    changeEventOccurrence(context, { series, ...day, edit: change }),
  );
}

/** Deletes a day of an event, the later ones too or all of them. False when the event is gone. */
export function deleteFromEventSeries(
  edit: EventEdit,
  needs: SeriesNeeds,
  { seriesId, ...day }: SeriesDay,
): boolean {
  return applyTo(edit, needs, seriesId, (series, context) =>
    removeEventOccurrence(context, { series, ...day }),
  );
}

/** Deletes some days of an event that repeats, each alone. False when the event is gone. */
export function deleteDaysFromEventSeries(
  edit: EventEdit,
  needs: SeriesNeeds,
  { seriesId, dates }: { readonly seriesId: string; readonly dates: readonly DateTime[] },
  options?: ChangeOptions,
): boolean {
  return applyTo(
    edit,
    needs,
    seriesId,
    (series, context) => removeEventDays(context, series, dates),
    options,
  );
}

function applyTo(
  edit: EventEdit,
  { events: store, onLeftBehind, ...needs }: SeriesNeeds,
  seriesId: string,
  work: (series: CalendarEvent, context: EventSeriesContext) => SeriesWrites<CalendarEvent>,
  options?: ChangeOptions,
): boolean {
  const series = edit.getEvent(seriesId);
  if (!series) return false;
  const changes = new Map(edit.changes.map(({ id, after }) => [id, after]));
  const events = [
    ...store.events.filter(({ id }) => !changes.has(id)),
    ...[...changes.values()].filter(event => event !== null),
  ];
  const context = { ...needs, events };
  const writes = work(series, context);
  for (const event of writes.updated) {
    const refusal =
      event.id === seriesId ? (unheldRhythm(series, event) ?? takenPlace(series, event, context)) : null;
    if (refusal) throw new RefusedChangeError(refusal);
  }
  edit.apply(writes, options);
  if (writes.leftBehind?.length) onLeftBehind?.(writes.leftBehind);
  return true;
}

/**
 * Why an event cannot go into another calendar; null when it can. A server keeps one event of a uid in a calendar: the
 * one that is there would be lost.
 */
function takenPlace(before: CalendarEvent, after: CalendarEvent, context: EventSeriesContext): string | null {
  const { categoryId, icsUid } = after;
  if (categoryId === before.categoryId || icsUid === '' || !isOutside(after, context)) return null;
  const isTaken = context.events.some(one => one.categoryId === categoryId && one.icsUid === icsUid);
  return isTaken ? '这个日历里已有同一个日程' : null;
}
