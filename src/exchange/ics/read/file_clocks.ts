import type { DateTime } from '../../../base/time/date_time.ts';
import { microsPerHour } from '../../../base/time/duration.ts';
import {
  isAbsoluteDateTimeText,
  readIcsDateValue,
  readIcsDateValueInZone,
} from '../../../calendar_core/ics/date_values.ts';
import { type IcsDateValue, readIcsProperty } from '../../../calendar_core/ics/properties.ts';
import { vtimezoneFallbackZones } from '../../../calendar_core/ics/timezone_fallbacks.ts';
import { parseIcsDuration, unescapeIcsText } from '../../../calendar_core/ics/values.ts';
import {
  itemDuration,
  occurrenceEnd,
  untilEndOfDay,
} from '../../../calendar_core/recurrence/occurrence_times.ts';
import type { RepeatingItem } from '../../../calendar_core/recurrence/repeating_item.ts';
import { storedZoneOf } from '../../../calendar_core/time/resolve_time_zone.ts';
import { toTimeZone } from '../../../calendar_core/time/zone_conversion.ts';
import { normalizeTimeZoneId } from '../../../calendar_core/time/zone_names.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import type { IcsEvent } from './ics_event.ts';

export interface Span {
  readonly start: DateTime;
  readonly end: DateTime;
}

/** When an event takes place, without its repeats. */
export type EventTimes = RepeatingItem & Span;

const microsPerDay = 24 * microsPerHour;

/** So many days of one event may come as events of their own: nearly three years. */
export const mostSingleDays = 1000;

/** Reads the times of a file with the zones that it defines. */
export class FileClocks {
  /** The definitions of zones that nobody else knows; for the others the published rules hold. */
  private readonly definitions = new Map<string, string>();
  /** The zones by their TZIDs. Large files name a few again and again. */
  private readonly zones: Map<string, string | null>;

  constructor(definitions: readonly string[]) {
    const fallbacks = vtimezoneFallbackZones(definitions);
    this.zones = new Map(fallbacks);
    for (const text of definitions) {
      const tzid = unescapeIcsText(readIcsProperty(text, 'TZID') ?? '');
      const { zone, definition } = storedZoneOf(tzid, text);
      if (!zone || !definition || fallbacks.has(tzid)) continue;
      this.zones.set(tzid, zone);
      this.definitions.set(zone, definition);
    }
  }

  /** When an event takes place; null without a readable start. */
  timesOf(event: IcsEvent): EventTimes | null {
    const given = event.date('DTSTART');
    const value = given && this.zoned(given);
    const read = value && readIcsDateValue(value);
    if (!read) return null;
    const startTimezone = value.tzid ?? (isAbsoluteDateTimeText(value) ? 'UTC' : null);
    const startTimezoneDefinition = this.definitionOf(startTimezone);
    const start = toTimeZone(read, startTimezone, startTimezoneDefinition);
    const times = {
      start,
      startTimezone,
      startTimezoneDefinition,
      end: start,
      endTimezone: startTimezone,
      endTimezoneDefinition: startTimezoneDefinition,
      allDay: !value.dt.includes('T'),
      recurrence: null,
      exDates: null,
      specialData: null,
    };
    // A spread would take as long as all the rest of a large file.
    const ended = Object.assign(
      times,
      this.endOf(event, times) ?? { end: endAfter(times, event.text('DURATION')) },
    );
    const endsEarlier = !ended.allDay && (itemDuration(ended) ?? 0) < 0;
    return endsEarlier
      ? { ...ended, end: start, endTimezone: startTimezone, endTimezoneDefinition: startTimezoneDefinition }
      : ended;
  }

  /**
   * The start of an occurrence as the clocks of its series show it; a date alone stands for that of its day. Days of an
   * all-day series begin at midnight, wherever that was written: 23:00 in UTC is the next day in Berlin.
   */
  momentIn(series: EventTimes, given: IcsDateValue): DateTime | null {
    const value = this.zoned(given);
    if (!series.allDay && value.dt.includes('T')) {
      return readIcsDateValueInZone(value, series.startTimezone, this.definitions);
    }
    const read = readIcsDateValue(value);
    return read && exclusionDateFor(series, read.kind === 'utc' ? read.add(microsPerDay / 2) : read);
  }

  /** The last moment at which a series can begin by its UNTIL. */
  lastStartOf(series: EventTimes, until: string): DateTime | null {
    const moment = this.momentIn(series, { dt: until, tzid: null });
    return moment && (until.includes('T') ? moment : untilEndOfDay(moment.date));
  }

  /** The days that a file adds to a series one by one. */
  extraDaysOf(event: IcsEvent, series: EventTimes): readonly Span[] {
    const dates = event.dates('RDATE').slice(0, mostSingleDays);
    return dates.flatMap(value => {
      const [from = '', to = ''] = value.dt.split('/');
      const start = this.momentIn(series, { ...value, dt: from });
      if (!start) return [];
      if (/^P/i.test(to)) return [{ start, end: endAfter({ ...series, start }, to) }];
      const end = to === '' ? occurrenceEnd(series, start) : this.momentIn(series, { ...value, dt: to });
      return [{ start, end: end ?? start }];
    });
  }

  private endOf(event: IcsEvent, begun: EventTimes): Partial<EventTimes> | null {
    const given = event.date('DTEND');
    const value = given && this.zoned(given);
    const read = value && readIcsDateValue(value);
    if (!read) return null;
    if (begun.allDay) {
      // An all-day event ends with the day after its last one.
      const end = this.momentIn(begun, value) ?? begun.start;
      return { end: end.isAfter(begun.start) ? end.addDays(-1) : end };
    }
    const endTimezone = value.tzid ?? begun.startTimezone ?? (isAbsoluteDateTimeText(value) ? 'UTC' : null);
    const endTimezoneDefinition = this.definitionOf(endTimezone);
    return { end: toTimeZone(read, endTimezone, endTimezoneDefinition), endTimezone, endTimezoneDefinition };
  }

  private definitionOf(zone: string | null): string | null {
    return this.definitions.get(zone ?? '') ?? null;
  }

  /** A value with the zone in place of its TZID. */
  private zoned({ dt, tzid }: IcsDateValue): IcsDateValue {
    return { dt, tzid: tzid === null ? null : this.zoneOf(tzid) };
  }

  /** The zone of a TZID as it is stored. */
  zoneOf(tzid: string): string | null {
    let zone = this.zones.get(tzid);
    if (zone === undefined) {
      zone = normalizeTimeZoneId(tzid);
      this.zones.set(tzid, zone);
    }
    return zone;
  }
}

/** The end of what lasts so long. A day is a step of the calendar, hours pass. */
function endAfter(begun: EventTimes, durationText: string): DateTime {
  const { start, allDay } = begun;
  const duration = Math.max(parseIcsDuration(durationText) ?? 0, 0);
  const days = duration / microsPerDay;
  if (allDay) return start.addDays(Math.max(Math.ceil(days) - 1, 0));
  if (!/T/i.test(durationText)) return start.addDays(days);
  return occurrenceEnd(begun, start, duration) ?? start;
}
