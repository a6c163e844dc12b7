import { inTurns } from '../../base/async/in_turns.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { formatIcsDateTime } from '../../calendar_core/ics/values.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { recurrenceFingerprint, unheldRuleFingerprint } from '../../events/series/recurrence_fingerprint.ts';
import { EventReader } from '../../exchange/ics/read/event_reader.ts';
import { FileClocks } from '../../exchange/ics/read/file_clocks.ts';
import { IcsEvent } from '../../exchange/ics/read/ics_event.ts';
import { parseRruleText } from '../../exchange/ics/read/rrule_text.ts';
import { icsComponentIdentity } from '../../exchange/ics/write/component_identity.ts';
import { remindersOfGoogle } from './google_reminders.ts';

/** A private property with the id of the event and its uid. */
export const uidProperty = 'cvcalUid';

interface ReadOptions {
  readonly categoryId: string;
  /** Days of rules that the app cannot hold are worked out for two years from here. */
  readonly today: DateTime;
  /** The zone of the calendar: events without a zone of their own are in this one. */
  readonly timeZone?: string | null;
}

/**
 * The events of a calendar. Google tells of times and repeats in the words of calendar files, and they are read as such:
 * a series leaves out the days that were changed or cancelled alone.
 */
export async function readGoogleEvents(
  items: readonly JsonObject[],
  { categoryId, today, timeZone = null }: ReadOptions,
): Promise<readonly CalendarEvent[]> {
  const lastSingleDay = today.with({ year: today.year + 2 });
  const reader = new EventReader(new FileClocks([]), lastSingleDay, { categoryId });
  const read: { readonly item: JsonObject; readonly event: IcsEvent }[] = [];
  await inTurns(items, item => {
    const event = icsEventOf(item, timeZone);
    reader.addSeries(event);
    read.push({ item, event });
  });
  await inTurns(read, ({ event }) => reader.takeOut(event));
  const events: CalendarEvent[] = [];
  await inTurns(read, ({ item, event }) => {
    events.push(...reader.read(event).map(one => withFields(one, item, event)));
  });
  return events;
}

/** Whether the app can say how the series repeats, and write it anew without a loss. */
export function googleRecurrenceRoundTrips(item: JsonObject): boolean {
  const [rule, ...others] = recurrenceLines(item.recurrence).filter(line => !/^EXDATE[;:]/i.test(line));
  if (rule === undefined) return true;
  const start = new FileClocks([]).timesOf(icsEventOf(item, null))?.start;
  return others.length === 0 && (start === undefined || parseRruleText(rule, start) !== null);
}

export function recurrenceLines(recurrence: unknown): readonly string[] {
  return (readList(recurrence) ?? []).map(String);
}

/**
 * The uid of an event. What the app has made is known by the uid that it has here, on all devices. A copy of it is
 * something else.
 */
export function googleUidOf({ id, recurringEventId, iCalUID, extendedProperties }: JsonObject): string {
  const properties = isJsonObject(extendedProperties) ? extendedProperties.private : null;
  const named = isJsonObject(properties) ? (textForm(properties[uidProperty]) ?? '') : '';
  const prefix = `${recurringEventId || id} `;
  return named.startsWith(prefix) ? named.slice(prefix.length) : (textForm(iCalUID) ?? '');
}

function withFields(event: CalendarEvent, item: JsonObject, { uid, recurrenceId }: IcsEvent): CalendarEvent {
  const id = String(item.id);
  const named = event.copyWith({
    icsUid: googleUidOf(item) || uid,
    etag: textForm(item.etag) ?? '',
    title: textForm(item.summary) ?? '',
    description: textForm(item.description),
    location: textForm(item.location),
    reminders: remindersOfGoogle(item),
  });
  const isPart = event.recurrenceId !== (recurrenceId?.dt ?? '');
  return named.copyWith({
    // Google has no event of its own for this day.
    remoteId: isPart ? icsComponentIdentity(id, named) : id,
    googleSyncedRecurrenceFingerprint: googleRecurrenceRoundTrips(item)
      ? recurrenceFingerprint(event)
      : unheldRuleFingerprint,
  });
}

function icsEventOf(item: JsonObject, timeZone: string | null): IcsEvent {
  const { id, recurringEventId, status, start, end, originalStartTime, recurrence } = item;
  const lines = [
    `UID:${recurringEventId || id}`,
    // An event without a title would be left out.
    'SUMMARY:-',
    `STATUS:${status}`,
    ...timeLine('DTSTART', start, timeZone),
    ...timeLine('DTEND', end, timeZone),
    ...(recurringEventId ? timeLine('RECURRENCE-ID', originalStartTime, timeZone) : []),
    ...recurrenceLines(recurrence),
  ];
  return new IcsEvent({ name: 'VEVENT', lines, parts: [] });
}

function timeLine(name: string, value: unknown, calendarZone: string | null): readonly string[] {
  if (!isJsonObject(value)) return [];
  if (value.date) return [`${name};VALUE=DATE:${String(value.date).replaceAll('-', '')}`];
  const moment = DateTime.parse(textForm(value.dateTime) ?? '');
  if (!moment) return [];
  const zone = textForm(value.timeZone) || calendarZone || 'UTC';
  const reading = formatIcsDateTime(toTimeZone(moment, zone));
  return [zone === 'UTC' ? `${name}:${reading}Z` : `${name};TZID="${zone}":${reading}`];
}
