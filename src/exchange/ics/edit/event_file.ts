import { DateTime } from '../../../base/time/date_time.ts';
import { icsComponentText } from '../../../calendar_core/ics/components.ts';
import { icsDateValues } from '../../../calendar_core/ics/properties.ts';
import { occurrenceEnd } from '../../../calendar_core/recurrence/occurrence_times.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
  type ZonedSpan,
} from '../../../calendar_core/recurrence/repeating_item.ts';
import { storedZoneOf } from '../../../calendar_core/time/resolve_time_zone.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import { EventReader } from '../read/event_reader.ts';
import { type EventTimes, FileClocks, type Span } from '../read/file_clocks.ts';
import { IcsEvent } from '../read/ics_event.ts';
import { timeLine } from '../write/ics_writer.ts';
import { WrittenZones } from '../write/written_zones.ts';
import { IcsBlock } from './ics_block.ts';
import { IcsEditError } from './ics_edit_error.ts';

/** What names an event in its file: a series, or one of its days. */
export interface EventName {
  readonly uid: string;
  /** Empty but for a day of a series. */
  readonly recurrenceId: string;
}

export function nameInFile({ id, icsUid, recurrenceId }: CalendarEvent): EventName {
  return { uid: icsUid || id, recurrenceId };
}

type Times = ZonedSpan & Span;

/** A day of a series that was changed or cancelled alone, and the moment for which it stands on the clock of the series. */
export interface ChangedDay {
  readonly block: IcsBlock;
  readonly day: DateTime;
}

const ofWholeSeries = ['RRULE', 'EXRULE', 'RDATE', 'EXDATE', 'DURATION'];

/** A file of a calendar server, which holds an event or a series with its changed days. */
export class EventFile {
  private readonly whole: IcsBlock;
  private readonly calendar: IcsBlock;
  private clocks: FileClocks;
  private readonly zoneNames = new Map<string, string>();

  constructor(text: string) {
    this.whole = IcsBlock.read(text);
    const calendar = this.whole.parts.find(({ name }) => name === 'VCALENDAR');
    if (!calendar) throw new IcsEditError('日历账号中的这个日程无法识别');
    this.calendar = calendar;
    this.clocks = this.readClocks();
  }

  get events(): readonly IcsBlock[] {
    return this.calendar.parts.filter(({ name }) => name === 'VEVENT');
  }

  toString(): string {
    return this.whole.toString();
  }

  eventsOf(uid: string): readonly IcsBlock[] {
    return this.events.filter(block => new IcsEvent(block).uid === uid);
  }

  find({ uid, recurrenceId }: EventName): IcsBlock | null {
    const own = this.eventsOf(uid);
    const named = own.find(block => (new IcsEvent(block).recurrenceId?.dt ?? '') === recurrenceId);
    if (named || recurrenceId === '') return named ?? null;
    // Some servers write the same day in another way.
    const series = this.find({ uid, recurrenceId: '' });
    const day = this.dayNamed({ uid, recurrenceId });
    const changed = series && day ? this.changedDays(series) : [];
    return changed.find(one => series && day && isOneOccurrence(series, day, one.day))?.block ?? null;
  }

  changedDays(series: IcsBlock): readonly ChangedDay[] {
    const times = this.timesOf(series);
    return this.eventsOf(new IcsEvent(series).uid).flatMap(block => {
      const { recurrenceId } = new IcsEvent(block);
      const day = times && recurrenceId && this.clocks.momentIn(times, recurrenceId);
      return day ? [{ block, day }] : [];
    });
  }

  timesOf(block: IcsBlock): EventTimes | null {
    return this.clocks.timesOf(new IcsEvent(block));
  }

  /** The day of a series that has this name, on the clock of the series; without a name the first one. */
  dayNamed({ uid, recurrenceId }: EventName): DateTime | null {
    const series = this.find({ uid, recurrenceId: '' });
    const times = series && this.timesOf(series);
    if (!times || recurrenceId === '') return times?.start ?? null;
    return this.clocks.momentIn(times, { dt: recurrenceId, tzid: null });
  }

  /** The days that a series leaves out, on its clock. */
  excludedDays(series: IcsBlock): readonly DateTime[] {
    const times = this.timesOf(series);
    return new IcsEvent(series)
      .dates('EXDATE')
      .flatMap(value => (times && this.clocks.momentIn(times, value)) ?? []);
  }

  /** A day of a series as the series itself describes it, whichever of its days are left. */
  readDay(series: IcsBlock): CalendarEvent | null {
    return this.newReader().read(new IcsEvent(dayOf(series)))[0] ?? null;
  }

  /** An event as the app has it; null for one that it does not show. */
  read(block: IcsBlock): CalendarEvent | null {
    const reader = this.newReader();
    const event = new IcsEvent(block);
    for (const one of this.events) reader.addSeries(new IcsEvent(one));
    for (const one of this.events) reader.takeOut(new IcsEvent(one));
    return reader.read(event)[0] ?? null;
  }

  isExcluded(series: IcsBlock, day: DateTime): boolean {
    return this.excludedDays(series).some(one => isOneOccurrence(series, one, day));
  }

  /** A day of a series gets its own component, with all that the series says. Null where there is no such series. */
  addDay(name: EventName): IcsBlock | null {
    const series = this.find({ ...name, recurrenceId: '' });
    const times = series && this.timesOf(series);
    const moment = this.dayNamed(name);
    if (!times || !moment) return null;
    const span = this.occurrenceOn(series, times, moment);
    const day = dayOf(series);
    day.setLines('RECURRENCE-ID', [this.timeLine('RECURRENCE-ID', times, span.start)]);
    this.setStart(day, { ...times, ...span });
    this.setEnd(day, { ...times, ...span });
    this.calendar.addPart(day, this.eventBehind(series));
    const excluded = this.excludedDays(series);
    const left = excluded.filter(date => !isOneOccurrence(series, date, moment));
    if (left.length < excluded.length) this.setExcludedDays(series, times, left);
    return day;
  }

  remove(isRemoved: (event: IcsBlock) => boolean): void {
    this.calendar.removeParts(part => part.name === 'VEVENT' && isRemoved(part));
  }

  setStart(block: IcsBlock, times: Times): void {
    block.setLines('DTSTART', [this.timeLine('DTSTART', times, times.start)]);
  }

  setEnd(block: IcsBlock, times: Times): void {
    const { start, end, allDay } = times;
    const zone = allDay ? '' : this.zoneName(endTimezoneOf(times), pickEndTimezoneDefinition(times));
    // All-day events end with the day after their last one. What takes no time has no end.
    const line = timeLine('DTEND', times, zone, [allDay ? end.addDays(1) : end]);
    const isMoment = !allDay && end.equals(start) && endTimezoneOf(times) === times.startTimezone;
    block.setLines('DURATION', []);
    block.setLines('DTEND', isMoment ? [] : [line]);
  }

  setExcludedDays(series: IcsBlock, times: Times, days: readonly DateTime[]): void {
    series.setLines('EXDATE', days.length > 0 ? [this.timeLine('EXDATE', times, ...days)] : []);
  }

  addExcludedDays(series: IcsBlock, times: Times, days: readonly DateTime[]): void {
    series.addLine('EXDATE', this.timeLine('EXDATE', times, ...days));
  }

  /** A line with moments on the clock of the start. */
  timeLine(name: string, times: Times, ...moments: readonly DateTime[]): string {
    const { allDay, startTimezone, startTimezoneDefinition } = times;
    const zone = allDay ? '' : this.zoneName(startTimezone, startTimezoneDefinition);
    return timeLine(name, times, zone, moments);
  }

  private get definitions(): readonly IcsBlock[] {
    return this.calendar.parts.filter(({ name }) => name === 'VTIMEZONE');
  }

  private newReader(): EventReader {
    return new EventReader(this.clocks, DateTime.ofEpochDay(0), { keepsUntitled: true });
  }

  private readClocks(): FileClocks {
    return new FileClocks(this.definitions.map(icsComponentText));
  }

  /** When an occurrence takes place. A file may add days with times of their own. */
  private occurrenceOn(series: IcsBlock, times: EventTimes, moment: DateTime): Span {
    const added = this.clocks.extraDaysOf(new IcsEvent(series), times);
    const start = beginsOften(series) ? moment : exclusionDateFor(times, moment);
    const usual = { start, end: occurrenceEnd(times, start) ?? start };
    return added.find(span => span.start.equals(moment)) ?? usual;
  }

  private eventBehind(event: IcsBlock): IcsBlock | null {
    const { parts } = this.calendar;
    return parts[parts.indexOf(event) + 1] ?? null;
  }

  /** What this file calls a zone. One that it does not know yet is defined in it. */
  private zoneName(zoneText: string | null, definition: string | null): string {
    const zone = storedZoneOf(zoneText, definition).zone ?? '';
    if (zone === '' || zone === 'UTC') return zone;
    const name = this.zoneNames.get(zone) ?? this.knownZoneName(zone) ?? this.defineZone(zone, definition);
    this.zoneNames.set(zone, name);
    return name;
  }

  private knownZoneName(zone: string): string | undefined {
    const lines = this.events.flatMap(event => [...event.linesOf('DTSTART'), ...event.linesOf('DTEND')]);
    const names = new Set(lines.flatMap(line => icsDateValues(line)[0]?.tzid ?? []));
    return [...names].find(name => this.clocks.zoneOf(name) === zone);
  }

  private defineZone(zone: string, definition: string | null): string {
    const zones = new WrittenZones();
    const name = zones.nameOf(zone, definition);
    const defined = new Set(this.definitions.flatMap(block => block.linesOf('TZID')));
    for (const block of zones.blocks.flatMap(text => IcsBlock.read(text).parts)) {
      const isDefined = block.linesOf('TZID').some(line => defined.has(line));
      if (!isDefined) this.calendar.addPart(block, this.calendar.parts[0] ?? null);
    }
    this.clocks = this.readClocks();
    return name;
  }
}

function dayOf(series: IcsBlock): IcsBlock {
  const day = series.copy();
  for (const name of ofWholeSeries) day.setLines(name, []);
  return day;
}

/** Whether a series begins several times a day, or may do so: what a file adds to one has times of its own. */
function beginsOften(series: IcsBlock): boolean {
  if (series.linesOf('RDATE').length > 0) return true;
  return series.linesOf('RRULE').some(line => /BY(?:HOUR|MINUTE)=[^;]*,/i.test(line));
}

/** Whether both are the same occurrence. The day tells them apart, since programs differ in how they write its time. */
function isOneOccurrence(series: IcsBlock, one: DateTime, other: DateTime): boolean {
  return beginsOften(series) ? one.reading === other.reading : one.isSameDay(other);
}
