import { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { anniversaryMilestoneItems } from '../special_days/anniversary_milestone_items.ts';

/** Gives what is stored under exactly this id. */
export type StoredEvents = (id: string) => CalendarEvent | undefined;

/** Whether this is a day of period tracking, which calendars show beside the events. */
export function isPrivateCycleId(id: string): boolean {
  return id.startsWith('private_cycle:');
}

function isMilestoneItemId(id: string): boolean {
  return id.includes('__milestone_');
}

/** Whether the event is computed from an anniversary, and so never stored. */
export function isVirtualEventItem({ id, milestoneDays }: CalendarEvent): boolean {
  return milestoneDays !== null || isMilestoneItemId(id);
}

/** The stored id behind that of an occurrence. */
export function seriesIdOf(stored: StoredEvents, id: string): string {
  const [seriesId = id] = id.split('__');
  return stored(id) || !stored(seriesId) ? id : seriesId;
}

/**
 * Finds an event, also an occurrence of a series or a milestone of an anniversary, which exist only as computed items.
 */
export function findEvent(stored: StoredEvents, id: string): CalendarEvent | null {
  const event = stored(id);
  if (event) return event;
  const series = stored(id.split('__')[0] ?? '');
  if (!series) return null;
  if (isMilestoneItemId(id)) return anniversaryMilestoneItems(series).find(item => item.id === id) ?? null;
  const occurrence = occurrenceWithId(series, id);
  return occurrence && series.copyWith(occurrence);
}

/** The fields in which the occurrence with this id ("ID__2026-03-01") differs from its series. */
export function occurrenceWithId(series: CalendarItem, id: string) {
  const [, date = '', ...rest] = id.split('__');
  const day = rest.length === 0 ? DateTime.parse(date) : null;
  if (!series.start || !day) return null;
  const start = series.start.addDays(day.daysSince(series.start));
  const end = occurrenceEnd(series, start) ?? start;
  return { id, start, end, specialData: series.specialData?.forOccurrence(start, end), recurrence: null };
}
