import type { Clock } from '../../../base/time/clock.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { escapeIcsText, formatIcsDateTime } from '../../../calendar_core/ics/values.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
} from '../../../calendar_core/recurrence/repeating_item.ts';
import type { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { writeIcsAlarm } from './alarm_text.ts';
import { type FileEvent, fileEventOf, fileEventsOf } from './file_events.ts';
import { writeFoldedLine } from './folded_lines.ts';
import { organizerAddressFor } from './organizer.ts';
import { writeIcsRecurrenceRule } from './rule_text.ts';
import { WrittenZones } from './written_zones.ts';

interface FileOptions {
  /** An e-mail address. */
  readonly organizer?: string | null;
}

/** Calendar files of the events that the app holds. */
export class IcsWriter {
  constructor(private readonly clock: Pick<Clock, 'instant'>) {}

  /** Writes one event alone, as a calendar server keeps it. Fails for an event without a start. */
  writeCalendar(event: CalendarEvent, options: FileOptions = {}): string {
    return this.write([fileEventOf(event)], options);
  }

  writeCalendarForAccount(event: CalendarEvent, account: CalendarAccount): string {
    return this.writeCalendar(event, { organizer: organizerAddressFor(account) });
  }

  /**
   * Writes all events into one file. Hand in the stored ones: a series leaves with its rule, and those of its days that
   * were changed alone join it when they are among the events. They go through `withPlainRepeats` first, since other
   * programs know fewer rules. Events without a start are left out. `name` is what other programs call the calendar.
   */
  writeCalendarOfEvents(events: readonly CalendarEvent[], { name = '' }: { name?: string } = {}): string {
    const calendarLines = [
      ...(name ? [`X-WR-CALNAME:${escapeIcsText(name)}`] : []),
      // Programs that know no times without a zone would take them for UTC.
      `X-WR-TIMEZONE:${deviceTimeZone().name}`,
    ];
    return this.write(fileEventsOf(events.filter(({ start }) => start !== null)), {}, calendarLines);
  }

  private write(
    events: readonly FileEvent[],
    { organizer = null }: FileOptions,
    calendarLines: readonly string[] = [],
  ): string {
    const zones = new WrittenZones();
    const stamp = `DTSTAMP:${formatIcsDateTime(DateTime.fromInstant(this.clock.instant))}Z`;
    const eventLines = events.flatMap(fileEvent => [
      'BEGIN:VEVENT',
      `UID:${fileEvent.uid}`,
      stamp,
      ...(organizer ? [`ORGANIZER:mailto:${organizer}`] : []),
      ...timeLines(fileEvent, zones),
      ...textLines(fileEvent.event),
      ...repeatLines(fileEvent, zones),
      ...alarmLines(fileEvent.event),
      'END:VEVENT',
    ]);
    const lines: string[] = [];
    for (const line of [
      'BEGIN:VCALENDAR',
      'VERSION:2.0',
      'PRODID:-//CVCal//EN',
      'CALSCALE:GREGORIAN',
      ...calendarLines,
      ...zones.blocks.flatMap(linesOf),
      ...eventLines,
      'END:VCALENDAR',
    ]) {
      writeFoldedLine(lines, line);
    }
    return `${lines.join('\r\n')}\r\n`;
  }
}

function timeLines({ event, replaces }: FileEvent, zones: WrittenZones): readonly string[] {
  const { start, allDay } = event;
  if (!start) throw new TypeError('An event without a start has no place in a calendar file');
  const end = event.end ?? start;
  const startZone = zoneOfStart(event, zones);
  const endZone = allDay ? '' : zones.nameOf(endTimezoneOf(event), pickEndTimezoneDefinition(event));
  return [
    ...(replaces
      ? [timeLine('RECURRENCE-ID', replaces.series, zoneOfStart(replaces.series, zones), [replaces.start])]
      : []),
    timeLine('DTSTART', event, startZone, [start]),
    // All-day events end with the day after their last one.
    timeLine('DTEND', event, endZone, [allDay ? end.addDays(1) : end]),
  ];
}

function repeatLines({ event, exDates }: FileEvent, zones: WrittenZones): readonly string[] {
  const { recurrence } = event;
  return [
    ...(recurrence ? [writeIcsRecurrenceRule(recurrence, event)] : []),
    ...(exDates.length > 0 ? [timeLine('EXDATE', event, zoneOfStart(event, zones), exDates)] : []),
  ];
}

/** An all-day event has no zone: its days are the same everywhere. */
function zoneOfStart(event: CalendarEvent, zones: WrittenZones): string {
  return event.allDay ? '' : zones.nameOf(event.startTimezone, event.startTimezoneDefinition);
}

/** A line with dates, or with readings of the zone's clock; without a zone those of any clock. */
export function timeLine(
  name: string,
  { allDay }: Pick<CalendarEvent, 'allDay'>,
  zone: string,
  times: readonly DateTime[],
): string {
  if (allDay) return `${name};VALUE=DATE:${times.map(compactDateKey).join()}`;
  const readings = times.map(formatIcsDateTime);
  if (zone === 'UTC') return `${name}:${readings.map(reading => `${reading}Z`).join()}`;
  return `${name}${zone && `;TZID=${formatTzidParameter(zone)}`}:${readings.join()}`;
}

function formatTzidParameter(zone: string): string {
  const escaped = zone.replaceAll('^', '^^').replaceAll('"', "^'");
  return /[:;,\s"]/.test(zone) ? `"${escaped}"` : escaped;
}

function textLines({ title, description, location }: CalendarEvent): readonly string[] {
  return [
    `SUMMARY:${escapeIcsText(title)}`,
    ...(description ? [`DESCRIPTION:${escapeIcsText(description)}`] : []),
    ...(location ? [`LOCATION:${escapeIcsText(location)}`] : []),
  ];
}

function alarmLines({ title, reminders }: CalendarEvent): readonly string[] {
  return (reminders ?? []).flatMap(reminder => linesOf(writeIcsAlarm(reminder, title)));
}

function linesOf(block: string): readonly string[] {
  return block.split(/\r?\n/).filter(line => line !== '');
}
