import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { endTimezoneOf } from '../../calendar_core/recurrence/repeating_item.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { itemReminderFireTime } from '../../reminders/plan/fire_time.ts';
import { graphRecurrence } from './repeat_pattern.ts';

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

type Tell = (event: CalendarEvent) => JsonObject;

const parts: readonly Tell[] = [
  ({ title }) => ({ subject: title }),
  ({ description }) => ({ body: { contentType: 'text', content: description ?? '' } }),
  ({ location }) => ({ location: { displayName: location ?? '' } }),
  times,
  reminder,
  repeat,
];

/** The whole event as Outlook wants it. */
export function outlookEventBody(event: CalendarEvent): JsonObject {
  return changedEventBody(null, event);
}

/** The parts in which an event differs from what Outlook has; all of them where it has nothing. */
export function changedEventBody(theirs: CalendarEvent | null, event: CalendarEvent): JsonObject {
  const [known, wanted] = [theirs && onNamedClocks(theirs), onNamedClocks(event)];
  const isNews = (tell: Tell) => !known || JSON.stringify(tell(known)) !== JSON.stringify(tell(wanted));
  return Object.assign({}, ...parts.filter(isNews).map(tell => tell(wanted)));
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

/** The event in the zone of the device, where its own has no name: Outlook knows zones by their names alone. */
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
