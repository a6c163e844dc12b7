import type { Changes } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { endTimezoneOf } from '../../calendar_core/recurrence/repeating_item.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import type { CalendarEvent, EventFields } from '../../events/model/calendar_event.ts';
import { itemReminderFireTime } from '../../reminders/plan/fire_time.ts';
import { graphPattern, graphRecurrence } from './repeat_pattern.ts';

function times(event: CalendarEvent): JsonObject {
  const { allDay, start, end, startTimezone } = event;
  if (!start) return {};
  const last = end ?? start;
  if (!allDay) {
    return {
      isAllDay: false,
      start: momentOf(start, startTimezone),
      end: momentOf(last, endTimezoneOf(event)),
    };
  }
  // Outlook wants the day after the last one.
  return { isAllDay: true, start: momentOf(start.date), end: momentOf(last.date.addDays(1)) };
}

function reminder(event: CalendarEvent): JsonObject {
  const minutes = firstReminderMinutes(event);
  if (minutes === null && event.reminders?.length) return {};
  return { isReminderOn: minutes !== null, reminderMinutesBeforeStart: minutes ?? 0 };
}

function repeat(event: CalendarEvent): JsonObject {
  const { recurrence, start, startTimezone, allDay } = event;
  if (!recurrence || !start) return { recurrence: null };
  return { recurrence: graphRecurrence(event, recurrence, start, zoneNameOf(allDay ? null : startTimezone)) };
}

/** What belongs together: two times from different sides could give an end before the start. */
interface Part {
  readonly fields: readonly (keyof EventFields)[];
  readonly tell: (event: CalendarEvent) => JsonObject;
}

const timeFields = [
  'allDay',
  'start',
  'startTimezone',
  'startTimezoneDefinition',
  'end',
  'endTimezone',
  'endTimezoneDefinition',
] as const;

const parts: readonly Part[] = [
  { fields: ['title'], tell: ({ title }) => ({ subject: title }) },
  {
    fields: ['description'],
    tell: ({ description }) => ({ body: { contentType: 'text', content: description ?? '' } }),
  },
  { fields: ['location'], tell: ({ location }) => ({ location: { displayName: location ?? '' } }) },
  { fields: timeFields, tell: times },
  { fields: ['reminders'], tell: reminder },
  { fields: ['recurrence'], tell: repeat },
];

/** The whole event as Outlook wants it. */
export function outlookEventBody(event: CalendarEvent): JsonObject {
  return changedEventBody(null, event, null);
}

/**
 * Only what the user has changed and Outlook does not have yet. Without a previous version that is all in which the two
 * differ.
 */
export function changedEventBody(
  previous: CalendarEvent | null,
  record: CalendarEvent,
  current: CalendarEvent | null,
): JsonObject {
  const wanted = onNamedClocks(current ? withChanges(current, previous, record) : record);
  const there = current ?? previous;
  const known = there && onNamedClocks(there);
  const isNews = ({ tell }: Part) => !known || JSON.stringify(tell(known)) !== JSON.stringify(tell(wanted));
  return Object.assign({}, ...parts.filter(isNews).map(({ tell }) => tell(wanted)));
}

/** What others have made of the event, with what the user has changed here. */
function withChanges(
  current: CalendarEvent,
  previous: CalendarEvent | null,
  record: CalendarEvent,
): CalendarEvent {
  const textOf = (event: CalendarEvent, { fields }: Part) => JSON.stringify(fields.map(name => event[name]));
  const changed = parts.filter(part => !previous || textOf(previous, part) !== textOf(record, part));
  const merged = current.copyWith({
    ...fieldsOf(record, ...changed.flatMap(({ fields }) => fields)),
    recurrence: mergedRule(previous, record, current),
  });
  const { start, recurrence } = merged;
  // It was put off there beyond the end that it has got here.
  const isEmpty = start && recurrence?.until && recurrence.until.daysSince(start) < 0;
  return isEmpty ? merged.copyWith(fieldsOf(record, ...timeFields, 'recurrence')) : merged;
}

/** Where only the end of a series was changed here, it may have got other days there. */
function mergedRule(
  previous: CalendarEvent | null,
  record: CalendarEvent,
  current: CalendarEvent,
): RecurrenceRule | null {
  const [before, after, there] = [previous, record, current].map(event => event?.recurrence ?? null);
  const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
  // Each 15th has become each 16th with the start alone.
  const hasSameDays = previous !== null && isSame(patternOf(previous), patternOf(record));
  if (hasSameDays && isSame(before, after)) return there ?? null;
  if (!before || !after || !there || !hasSameDays) return after ?? null;
  const { until, count } = after;
  return isSame(before.copyWith({ until, count }), after) ? there.copyWith({ until, count }) : after;
}

function patternOf({ recurrence, start }: CalendarEvent): JsonObject | null {
  return recurrence && start && graphPattern(recurrence, start);
}

function fieldsOf(event: CalendarEvent, ...names: readonly (keyof EventFields)[]): Changes<EventFields> {
  return Object.fromEntries(names.map(name => [name, event[name]]));
}

/** Outlook has one reminder for each event: the first that can be told in minutes before its start. */
export function firstReminderMinutes(event: CalendarEvent): number | null {
  const start = event.deviceStart();
  for (const { trigger } of event.reminders ?? []) {
    const fires = start && itemReminderFireTime(event, trigger, event.start, event.end ?? event.start);
    const minutes = fires ? start.since(fires) / microsPerMinute : Number.NaN;
    if (Number.isInteger(minutes)) return minutes;
  }
  return null;
}

/** Outlook knows zones by their names alone. */
function onNamedClocks(event: CalendarEvent): CalendarEvent {
  const { startTimezone, endTimezone } = event;
  if ([startTimezone, endTimezone].every(zone => !zone || isZoneName(zone))) return event;
  const [start, end] = [event.deviceStart()?.asWall(), event.deviceEnd()?.asWall()];
  return event.copyWith({ start, startTimezone: null, end, endTimezone: null });
}

function momentOf(time: DateTime, zone: string | null = null): JsonObject {
  return { dateTime: time.asWall().toIso().slice(0, 19), timeZone: zoneNameOf(zone) };
}

function zoneNameOf(zone: string | null): string {
  return zone || deviceTimeZone().name;
}
