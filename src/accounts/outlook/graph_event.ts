import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import { resolveTimeZone } from '../../calendar_core/time/resolve_time_zone.ts';
import { toTimeZone, zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import { normalizeTimeZoneId } from '../../calendar_core/time/zone_names.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { outsideLink } from '../../events/series/detached_exceptions.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { graphBodyPlainText } from './plain_text.ts';
import { ruleFromGraph } from './repeat_pattern.ts';
import { uidOfTransaction } from './transaction.ts';

/** All that the app reads of an event. */
export const eventFields = [
  'id',
  'iCalUId',
  'changeKey',
  'type',
  'seriesMasterId',
  'occurrenceId',
  'originalStart',
  'subject',
  'body',
  'location',
  'start',
  'end',
  'originalStartTimeZone',
  'originalEndTimeZone',
  'isAllDay',
  'isReminderOn',
  'reminderMinutesBeforeStart',
  'recurrence',
  'transactionId',
  'isOnlineMeeting',
].join();

/** Asks for an event; for a series also for the days that were changed or cancelled alone. */
export const seriesQuery = {
  $select: `${eventFields},cancelledOccurrences,exceptionOccurrences`,
  $expand: 'exceptionOccurrences',
} as const;

interface Moment {
  readonly time: DateTime;
  readonly zone: string | null;
}

/** The event with what Outlook says of it. Null when it has no time that can be read, or repeats in an unknown way. */
export function eventFromGraph(known: CalendarEvent, json: JsonObject): CalendarEvent | null {
  const times = timesFrom(json);
  const recurrence = isSeries(json) ? ruleFromGraph(json.recurrence) : null;
  if (!times || (isSeries(json) && !recurrence)) return null;
  const id = textOf(json.id);
  const event = known.copyWith({
    ...times,
    remoteId: id,
    etag: textOf(json.changeKey),
    // An event that has left its series is not known by the uid of that any more.
    icsUid: (known.recurrenceId === '' && known.icsUid) || uidFromGraph(json),
    recurrenceId: '',
    recurrenceIdDate: null,
    title: textOf(json.subject).trim(),
    description: graphBodyPlainText(json.body) || null,
    location: (isJsonObject(json.location) && textOf(json.location.displayName).trim()) || null,
    reminders: remindersFrom(json),
    recurrence,
    exDates: null,
  });
  return recurrence ? event.copyWith({ exDates: daysLeftOut(event, json) }) : event;
}

/** The uid of an event. Other copies of the app know by it what one of them has made. */
export function uidFromGraph({ id, iCalUId, transactionId }: JsonObject): string {
  return uidOfTransaction(textOf(transactionId)) ?? (textOf(iCalUId) || textOf(id));
}

/** An event, or a series with the days that were changed alone. None where the app has no rule for it. */
export function familyFromGraph(json: JsonObject, icsUid: string): readonly CalendarEvent[] {
  const series = eventFromGraph(new CalendarEvent({ icsUid }), json);
  const days = series ? (readList(json.exceptionOccurrences) ?? []).filter(isJsonObject) : [];
  return [series, ...days.map(day => series && dayFromGraph(new CalendarEvent({}), day, series))].filter(
    event => event !== null,
  );
}

/** A day of the series that was changed alone. */
export function dayFromGraph(
  known: CalendarEvent,
  json: JsonObject,
  series: CalendarEvent,
): CalendarEvent | null {
  const date = originalDate(json, series);
  return (date && eventFromGraph(known, json)?.copyWith(outsideLink(series, date))) ?? null;
}

/** The days on which a series does not take place: they were cancelled there, or changed alone. */
export function daysLeftOut(
  series: CalendarEvent,
  { cancelledOccurrences, exceptionOccurrences }: JsonObject,
): readonly DateTime[] {
  const cancelled = readList(cancelledOccurrences) ?? [];
  const changed = (readList(exceptionOccurrences) ?? []).filter(isJsonObject);
  const dates = [
    ...cancelled.map(occurrenceId => originalDate({ occurrenceId }, series)),
    ...changed.map(day => originalDate(day, series)),
  ];
  return exDatesWith({ ...series, exDates: null }, ...dates.filter(date => date !== null));
}

/** The day of its series that an event stands for, whenever it takes place now. */
export function originalDate(
  { occurrenceId, originalStart }: JsonObject,
  { startTimezone, startTimezoneDefinition }: CalendarEvent,
): DateTime | null {
  const [, day] = /\.(\d{4}-\d\d-\d\d)$/.exec(textOf(occurrenceId)) ?? [];
  if (day) return DateTime.parse(day);
  const start = DateTime.parse(textOf(originalStart));
  return start && toTimeZone(start, startTimezone, startTimezoneDefinition).date;
}

export function isSeries({ type }: JsonObject): boolean {
  return type === 'seriesMaster';
}

/**
 * The times of an event, on the clocks of the zones in which it was made. Outlook tells the times of all events in UTC.
 */
function timesFrom(json: JsonObject) {
  const isAllDay = json.isAllDay === true;
  const start = momentFrom(json.start, isAllDay ? null : json.originalStartTimeZone);
  const end = momentFrom(json.end, isAllDay ? null : json.originalEndTimeZone);
  if (!start || !end) return null;
  const days = end.time.daysSince(start.time);
  const isWholeDay = start.time.isMidnight && end.time.isMidnight && days === 1;
  if (!isAllDay && !isWholeDay) {
    return {
      allDay: false,
      start: start.time,
      startTimezone: start.zone,
      startTimezoneDefinition: null,
      end: end.time,
      endTimezone: end.zone,
      endTimezoneDefinition: null,
    };
  }
  return {
    allDay: true,
    start: start.time.date,
    startTimezone: null,
    startTimezoneDefinition: null,
    // Outlook names the day after the last one.
    end: start.time.date.addDays(Math.max(days - 1, 0)),
    endTimezone: null,
    endTimezoneDefinition: null,
  };
}

/** Reads a time. Null when that cannot be done. */
export function momentFrom(value: unknown, originalZone: unknown = null): Moment | null {
  if (!isJsonObject(value)) return null;
  const time = DateTime.parse(textOf(value.dateTime));
  if (!time) return null;
  const zone = normalizeTimeZoneId(textOf(value.timeZone));
  const original = normalizeTimeZoneId(textOf(originalZone));
  // Some zones have no name that is known here, such as "tzone://Microsoft/Custom".
  if (!original || !resolveTimeZone(original)) return { time: toTimeZone(time, zone), zone };
  return { time: toTimeZone(zonedWallTimeToUtc(time, zone), original), zone: original };
}

function remindersFrom(json: JsonObject): readonly EventReminder[] | null {
  if (json.isReminderOn !== true) return null;
  const minutes = parseInteger(json.reminderMinutesBeforeStart) ?? 0;
  const trigger = ReminderTrigger.relative(
    minutes < 0 ? 'afterStart' : 'beforeStart',
    durationOf({ minutes: Math.abs(minutes) }),
  );
  return [new EventReminder({ trigger })];
}

function textOf(value: unknown): string {
  return textForm(value) ?? '';
}
