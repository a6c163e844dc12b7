import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { formatIcsDateTime } from '../../calendar_core/ics/values.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../events/series/exclusion_dates.ts';
import { writeIcsRecurrenceRule } from '../../exchange/ics/write/rule_text.ts';
import { GoogleStateError } from './google_errors.ts';
import { googleReminders } from './google_reminders.ts';

interface GoogleTimes {
  readonly start: JsonObject;
  readonly end: JsonObject;
}

/** All that the app can say of an event, in the words of Google. */
export function calendarEventToGoogleBody(event: CalendarEvent): JsonObject {
  const { title, description, location, recurrence, exDates, reminders } = event;
  const zoned = withZone(event);
  const overrides = reminders && googleReminders(reminders);
  return {
    summary: title,
    description: description ?? '',
    location: location ?? '',
    ...googleTimes(zoned),
    ...(recurrence && {
      recurrence: [writeIcsRecurrenceRule(recurrence, zoned), ...exclusionLines(zoned, exDates ?? [])],
    }),
    ...(overrides && { reminders: overrides }),
  };
}

/**
 * The event with a zone, if it is a series: Google wants to know on which clock that repeats, and knows only those of
 * the zone database.
 */
export function withZone(event: CalendarEvent): CalendarEvent {
  const { recurrence, allDay, start, end, startTimezone, startTimezoneDefinition } = event;
  if (!recurrence || allDay || isZoneName(startTimezone ?? '')) return event;
  const here = (time: DateTime | null, zone: string | null, definition: string | null) =>
    time && zonedWallTimeToUtc(time, zone, definition).toDeviceTime();
  return event.copyWith({
    start: here(start, startTimezone, startTimezoneDefinition),
    end: here(end, endTimezoneOf(event), pickEndTimezoneDefinition(event)),
    startTimezone: deviceTimeZone().name,
    startTimezoneDefinition: null,
    endTimezone: null,
    endTimezoneDefinition: null,
  });
}

/** Start and end of an event, in the words of Google. Whole days end with the one after the last. */
export function googleTimes(event: CalendarEvent): GoogleTimes {
  const { start, allDay, startTimezone, startTimezoneDefinition } = event;
  if (!start) throw new GoogleStateError('Google 日程必须有开始和结束时间');
  const end = event.end ?? start;
  if (allDay)
    return { start: { date: start.formatDateKey() }, end: { date: end.addDays(1).formatDateKey() } };
  const endZone = endTimezoneOf(event);
  return {
    start: momentOf(start, startTimezone, startTimezoneDefinition),
    end: momentOf(end, endZone, pickEndTimezoneDefinition(event)),
  };
}

export function exclusionLines(series: CalendarEvent, days: readonly DateTime[]): readonly string[] {
  if (days.length === 0) return [];
  const { allDay, startTimezone, startTimezoneDefinition } = series;
  if (allDay) return [`EXDATE;VALUE=DATE:${days.map(compactDateKey).join()}`];
  const moments = days.map(day =>
    zonedWallTimeToUtc(exclusionDateFor(series, day), startTimezone, startTimezoneDefinition),
  );
  return [`EXDATE:${moments.map(moment => `${formatIcsDateTime(moment)}Z`).join()}`];
}

function momentOf(time: DateTime, zone: string | null, definition: string | null): JsonObject {
  return {
    dateTime: zonedWallTimeToUtc(time, zone, definition).toIso(),
    ...(isZoneName(zone ?? '') && { timeZone: zone }),
  };
}
