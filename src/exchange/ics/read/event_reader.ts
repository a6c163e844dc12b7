import { textOfHtml } from '../../../base/text/text_of_html.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import type { IcsDateValue } from '../../../calendar_core/ics/properties.ts';
import { daysOfRrule } from '../../../calendar_core/ics/rrule_days.ts';
import { type RruleParts, readRruleParts } from '../../../calendar_core/ics/rrule_parts.ts';
import { parseIcsTriggerDateTime, unescapeIcsText } from '../../../calendar_core/ics/values.ts';
import { occurrenceEnd } from '../../../calendar_core/recurrence/occurrence_times.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { outsideDayName } from '../../../events/series/detached_exceptions.ts';
import { type EventTimes, type FileClocks, mostSingleDays, type Span } from './file_clocks.ts';
import { readIcsAlarm } from './ics_alarm.ts';
import type { IcsEvent } from './ics_event.ts';
import { heldRule, inWholeDays } from './rrule_text.ts';

export interface ReadTarget {
  /** The calendar that the events are for; without one they get the default calendar. */
  readonly categoryId?: string | undefined;
  readonly remoteId?: string | undefined;
  /** The encoding in which a server says that it sends the file. */
  readonly charset?: string | null | undefined;
  /**
   * Whether the events belong to a calendar elsewhere. Whoever sees all of it there would miss those without any text
   * here; what is imported comes without them.
   */
  readonly keepsUntitled?: boolean;
}

/** Properties with links, which are often the way into a meeting. */
const linkProperties = ['URL', 'CONFERENCE', 'X-GOOGLE-CONFERENCE', 'ATTACH'];

/** Turns the events of a file into those of the app. A changed day may stand before its series or behind it. */
export class EventReader {
  /** How many rules the app cannot hold. */
  singleDayRules = 0;
  private readonly series = new Map<string, IcsEvent>();
  /** Uids that several events have: some schools give the same one to all lessons. */
  private readonly sharedUids = new Set<string>();
  /** The days that were changed or cancelled, by the uid of the series. */
  private readonly replacedDays = new Map<string, IcsDateValue[]>();
  /** The changed days that all later ones follow, by the uid of the series. */
  private readonly turns = new Map<string, DateTime[]>();

  constructor(
    private readonly clocks: FileClocks,
    /** How far ahead rules are worked out that the app cannot hold. */
    private readonly lastSingleDay: DateTime,
    private readonly target: ReadTarget,
  ) {}

  /** Notes which series the file has. It has to see all events before anything else is done. */
  addSeries(event: IcsEvent): void {
    const { uid } = event;
    if (event.recurrenceId || uid === '') return;
    const other = this.series.get(uid);
    const areAlike = (name: string) => other?.text(name) === event.text(name);
    // The later form of an event has another number, and some programs write one twice.
    if (other && areAlike('SEQUENCE') && !areAlike('DTSTART')) this.sharedUids.add(uid);
    this.series.set(uid, event);
  }

  /** Takes a changed or cancelled day out of its series. It has to see all events before one is read. */
  takeOut(event: IcsEvent): void {
    const { uid, recurrenceId } = event;
    const day = this.series.has(uid) ? this.replacedDay(event) : null;
    if (!day || !recurrenceId) return;
    addTo(this.replacedDays, uid, recurrenceId);
    if (event.isForFuture) addTo(this.turns, uid, day);
  }

  /**
   * The events of the app for one of the file. None when that has no start, says nothing where that counts, or is
   * cancelled.
   */
  read(event: IcsEvent): readonly CalendarEvent[] {
    const times = this.clocks.timesOf(event);
    const title = unescapeIcsText(event.text('SUMMARY')).trim();
    const location = unlessBlank(unescapeIcsText(event.text('LOCATION')));
    const description = this.descriptionOf(event);
    const saysNothing = title + location + description === '';
    if (!times || event.isCancelled || (saysNothing && !this.target.keepsUntitled)) return [];
    const reminders = event.alarms.flatMap(lines => readIcsAlarm(lines) ?? []);
    const first = new CalendarEvent({
      title,
      description,
      location,
      reminders: reminders.length > 0 ? reminders : null,
      icsUid: this.tellsApart(event) ? event.uid : '',
      recurrenceId: event.recurrenceId?.dt,
      recurrenceIdDate: this.replacedDay(event),
      categoryId: this.target.categoryId,
      remoteId: this.target.remoteId,
      updatedAt: this.changeTimeOf(event),
      // Spread before the other fields, the times would take ten times as long.
      ...times,
    });
    // Some programs repeat the rule of a series with each of its changed days.
    const series = event.recurrenceId && this.series.get(event.uid);
    if (!series) return this.withRepeats(first, times, event);
    return event.isForFuture ? [first, ...this.laterDays(first, times, series)] : [first];
  }

  /**
   * Whether the uid is kept. If others have it too, one event would be taken for a later form of another. A calendar
   * elsewhere needs the uid as it is.
   */
  private tellsApart({ uid, recurrenceId }: IcsEvent): boolean {
    return this.target.keepsUntitled === true || recurrenceId !== null || !this.sharedUids.has(uid);
  }

  /**
   * When the file has changed the event: an import knows an older file by that. What belongs to a calendar elsewhere
   * has its own time here.
   */
  private changeTimeOf(event: IcsEvent): DateTime | null {
    if (this.target.keepsUntitled) return null;
    return parseIcsTriggerDateTime(event.text('LAST-MODIFIED') || event.text('DTSTAMP'));
  }

  /** The description with links and the names of guests, unless the calendar elsewhere keeps these. */
  private descriptionOf(event: IcsEvent): string {
    const written = unlessBlank(unescapeIcsText(event.text('DESCRIPTION')));
    if (this.target.keepsUntitled) return written;
    const text = textOfHtml(written);
    const links = new Set(linkProperties.flatMap(name => event.texts(name)));
    const guests = event.guests.length > 0 ? [`参加者：${event.guests.join('、')}`] : [];
    const missing = [...links, ...guests].filter(line => !text.includes(line));
    return [text, ...missing].filter(Boolean).join('\n');
  }

  private withRepeats(first: CalendarEvent, times: EventTimes, event: IcsEvent): readonly CalendarEvent[] {
    const excluded = this.daysLeftOut(event, times);
    const isExcluded = new Set(excluded.map(({ reading }) => reading));
    const extraDays = this.clocks
      .extraDaysOf(event, times)
      .filter(({ start }) => !start.equals(times.start) && !isExcluded.has(start.reading));
    const extraEvents = extraDays.map(span => singleDay(first, span));

    const [text, ...others] = event.texts('RRULE');
    if (text === undefined) {
      const isReplaced = event.recurrenceId === null && isExcluded.has(times.start.reading);
      return isReplaced ? extraEvents : [first, ...extraEvents];
    }
    // What the file adds may be a day of the rule as well, and must not be there twice.
    const added = extraDays.filter(({ start }) => start.timeOfDay === times.start.timeOfDay);
    const leftOut = [...excluded, ...added.map(({ start }) => start)];
    const turn = this.nextTurn(event.uid, times.start.epochDay - 1);
    const parts = partsOf(text, times);
    const isOne = others.length + event.texts('EXRULE').length === 0;
    const rule = isOne && parts ? heldRule(parts, times.start) : null;
    if (parts && rule) {
      const until = this.clocks.lastStartOf(times, parts.until);
      const lastDay = until && until.epochDay - (until.timeOfDay < times.start.timeOfDay ? 1 : 0);
      const last = Math.min(lastDay ?? turn, turn - 1);
      const recurrence = rule.copyWith({ until: Number.isFinite(last) ? DateTime.ofEpochDay(last) : null });
      const exDays = new Set(leftOut.map(({ epochDay }) => epochDay));
      const exDates = exDays.size > 0 ? [...exDays].map(day => startOn(times, day)) : null;
      return [first.copyWith({ recurrence, exDates }), ...extraEvents];
    }
    this.singleDayRules++;
    const starts = this.startsOf(event, times).filter(({ epochDay }) => epochDay < turn);
    return [
      ...without(starts, leftOut).map(start => singleDay(first, spanFrom(times, start))),
      ...extraEvents,
    ];
  }

  /** The days of a series that follow a changed one. */
  private laterDays(first: CalendarEvent, times: EventTimes, event: IcsEvent): readonly CalendarEvent[] {
    const series = this.clocks.timesOf(event);
    const day = first.recurrenceIdDate;
    if (!series || !day) return [];
    const turn = this.nextTurn(event.uid, day.epochDay);
    const later = this.startsOf(event, series).filter(start => start.isAfter(day) && start.epochDay < turn);
    if (later.length > 0) this.singleDayRules++;
    return without(later, this.daysLeftOut(event, series)).map(start =>
      singleDay(first, spanFrom(times, startOn(times, times.start.epochDay + start.daysSince(day))), {
        recurrenceId: outsideDayName(series, start),
        recurrenceIdDate: start,
      }),
    );
  }

  /** When a series begins, the first time included, as far as single days are worked out. */
  private startsOf(event: IcsEvent, times: EventTimes): readonly DateTime[] {
    const startsBy = (name: string) => event.texts(name).flatMap(text => this.startsOfRule(text, times));
    const excluded = new Set(startsBy('EXRULE').map(({ reading }) => reading));
    const starts = new Map([times.start, ...startsBy('RRULE')].map(start => [start.reading, start]));
    return [...starts.values()]
      .filter(({ reading }) => !excluded.has(reading))
      .sort((a, b) => a.compareTo(b));
  }

  private startsOfRule(text: string, times: EventTimes): readonly DateTime[] {
    const parts = partsOf(text, times);
    if (!parts) return [];
    const until = this.clocks.lastStartOf(times, parts.until);
    const last = until?.isBefore(this.lastSingleDay) ? until : this.lastSingleDay.addDays(1).add(-1);
    const hours = parts.hours.length > 0 ? parts.hours : [times.start.hour];
    const minutes = parts.minutes.length > 0 ? parts.minutes : [times.start.minute];
    const clockTimes = hours.flatMap(hour => minutes.map(minute => ({ hour, minute })));
    const starts = daysOfRrule({ ...parts, count: null }, times.start, last.epochDay)
      .flatMap(day => clockTimes.map(time => startOn(times, day).with(time)))
      .filter(start => !start.isBefore(times.start) && !start.isAfter(last))
      .sort((a, b) => a.compareTo(b));
    const isFirst = starts[0]?.equals(times.start);
    return starts
      .slice(0, parts.count === null ? undefined : parts.count - (isFirst ? 0 : 1))
      .slice(-mostSingleDays * clockTimes.length);
  }

  private daysLeftOut(event: IcsEvent, times: EventTimes): readonly DateTime[] {
    const momentsOf = (values: readonly IcsDateValue[]) =>
      values.flatMap(value => this.clocks.momentIn(times, value) ?? []);
    const replaced = momentsOf(this.replacedDays.get(event.uid) ?? []);
    // Lessons that share a uid are told apart by when they begin.
    const isShared = this.sharedUids.has(event.uid);
    return [
      ...momentsOf(event.dates('EXDATE')),
      ...replaced.filter(({ timeOfDay }) => !isShared || timeOfDay === times.start.timeOfDay),
    ];
  }

  /** The day from which on the series goes on by another of its days; infinity for never. */
  private nextTurn(uid: string, after: number): number {
    const days = this.turns.get(uid)?.map(({ epochDay }) => epochDay) ?? [];
    return Math.min(...days.filter(day => day > after), Number.POSITIVE_INFINITY);
  }

  private replacedDay(event: IcsEvent): DateTime | null {
    const { recurrenceId, uid } = event;
    const times = recurrenceId && this.clocks.timesOf(this.series.get(uid) ?? event);
    return times && this.clocks.momentIn(times, recurrenceId);
  }
}

function addTo<Value>(lists: Map<string, Value[]>, key: string, value: Value): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

/** Reads a rule. Whole days have no other times. */
function partsOf(text: string, { start, allDay }: EventTimes): RruleParts | null {
  const parts = readRruleParts(inWholeDays(text, start));
  return parts && allDay ? { ...parts, hours: [], minutes: [] } : parts;
}

/** One day of a series as an event of its own, which keeps its place in the series. */
function singleDay(
  first: CalendarEvent,
  { start, end }: Span,
  place = { recurrenceId: outsideDayName(first, start), recurrenceIdDate: start },
): CalendarEvent {
  return first.copyWith({ id: '', start, end, ...place });
}

/** The starts without those that are left out. Their time counts only where something begins twice a day. */
function without(starts: readonly DateTime[], leftOut: readonly DateTime[]): readonly DateTime[] {
  const isOnceADay = new Set(starts.map(({ epochDay }) => epochDay)).size === starts.length;
  const keyOf = ({ epochDay, reading }: DateTime) => (isOnceADay ? epochDay : reading);
  const keys = new Set(leftOut.map(keyOf));
  return starts.filter(start => !keys.has(keyOf(start)));
}

function spanFrom(times: EventTimes, start: DateTime): Span {
  return { start, end: occurrenceEnd(times, start) ?? start };
}

function startOn({ start }: Span, epochDay: number): DateTime {
  return start.addDays(epochDay - start.epochDay);
}

/** The text, or none when it is blank: some programs write a line break where there is no text. */
function unlessBlank(text: string): string {
  return text.trim() === '' ? '' : text;
}
