import type { DateTime } from '../../../base/time/date_time.ts';
import { unescapeIcsText } from '../../../calendar_core/ics/values.ts';
import { itemDuration, occurrenceEnd } from '../../../calendar_core/recurrence/occurrence_times.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { outsideDayName } from '../../../events/series/detached_exceptions.ts';
import type { EventTimes, FileClocks, Span } from './file_clocks.ts';
import { readIcsAlarm } from './ics_alarm.ts';
import type { IcsEvent } from './ics_event.ts';
import { daysOfRrule } from './rrule_days.ts';
import { heldRule, inWholeDays, type RruleParts, readRruleParts } from './rrule_text.ts';

export interface ReadTarget {
  /** The calendar that the events are for; without one they get the default calendar. */
  readonly categoryId?: string | undefined;
  readonly remoteId?: string | undefined;
  /** In which a server says that it sends the file. */
  readonly charset?: string | null | undefined;
  /** Whoever sees all of a calendar elsewhere would miss them here; what is imported comes without them. */
  readonly keepsUntitled?: boolean;
}

/** Turns the events of a file into those of the app. A changed day may stand before its series or behind it. */
export class EventReader {
  /** How many rules the app cannot hold. */
  singleDayRules = 0;
  private readonly series = new Map<string, IcsEvent>();
  /** What was changed or cancelled, by the uid of the series. */
  private readonly replacedDays = new Map<string, DateTime[]>();

  constructor(
    private readonly clocks: FileClocks,
    /** How far ahead such rules are worked out. */
    private readonly lastSingleDay: DateTime,
    private readonly target: ReadTarget,
  ) {}

  /** For all events, before anything else. */
  addSeries(event: IcsEvent): void {
    if (!event.recurrenceId && event.uid !== '') this.series.set(event.uid, event);
  }

  /** Takes a changed or cancelled day out of its series. For all events, before one is read. */
  takeOut(event: IcsEvent): void {
    const day = this.replacedDay(event);
    if (!day || event.uid === '') return;
    const known = this.replacedDays.get(event.uid);
    if (known) known.push(day);
    else this.replacedDays.set(event.uid, [day]);
  }

  /** None for what has no start, or no title where that counts, and for what is cancelled. */
  read(event: IcsEvent): readonly CalendarEvent[] {
    const times = this.clocks.timesOf(event);
    const title = unescapeIcsText(event.text('SUMMARY')).trim();
    if (!times || event.isCancelled || (title === '' && !this.target.keepsUntitled)) return [];
    const reminders = event.alarms.flatMap(lines => readIcsAlarm(lines) ?? []);
    const first = new CalendarEvent({
      title,
      description: unlessBlank(unescapeIcsText(event.text('DESCRIPTION'))),
      location: unlessBlank(unescapeIcsText(event.text('LOCATION'))),
      reminders: reminders.length > 0 ? reminders : null,
      icsUid: event.uid,
      recurrenceId: event.recurrenceId?.dt,
      recurrenceIdDate: this.replacedDay(event),
      categoryId: this.target.categoryId,
      remoteId: this.target.remoteId,
      // Before the others it would take ten times as long.
      ...times,
    });
    // Some programs repeat the rule of a series with each of its changed days.
    return event.recurrenceId && this.series.has(event.uid) ? [first] : this.withRepeats(first, times, event);
  }

  private withRepeats(first: CalendarEvent, times: EventTimes, event: IcsEvent): readonly CalendarEvent[] {
    const excluded = [
      ...event.dates('EXDATE').flatMap(value => this.clocks.momentIn(times, value) ?? []),
      ...(this.replacedDays.get(event.uid) ?? []),
    ];
    const isExcluded = new Set(excluded.map(({ reading }) => reading));
    const extraDays = this.clocks
      .extraDaysOf(event, times)
      .filter(({ start }) => !start.equals(times.start) && !isExcluded.has(start.reading));
    const extraEvents = extraDays.map(span => singleDay(first, span));

    const text = event.text('RRULE');
    if (text === '') {
      const isReplaced = event.recurrenceId === null && isExcluded.has(times.start.reading);
      return isReplaced ? extraEvents : [first, ...extraEvents];
    }
    // What the file adds may be a day of the rule as well, and must not be there twice.
    const added = extraDays.filter(({ start }) => start.timeOfDay === times.start.timeOfDay);
    const leftOut = new Set(
      [...excluded, ...added.map(({ start }) => start)].map(({ epochDay }) => epochDay),
    );
    const parts = readRruleParts(inWholeDays(text, times.start));
    const until = parts && this.clocks.lastDayOf(times, parts.until);
    const rule = parts && heldRule(parts);
    if (rule) {
      const exDates = leftOut.size > 0 ? [...leftOut].map(day => startOn(times, day)) : null;
      return [first.copyWith({ recurrence: rule.copyWith({ until }), exDates }), ...extraEvents];
    }
    this.singleDayRules++;
    const days = this.daysOf(parts, times, until).filter(({ start }) => !leftOut.has(start.epochDay));
    return [...days.map(span => singleDay(first, span)), ...extraEvents];
  }

  /** Without a readable rule the first one alone. */
  private daysOf(parts: RruleParts | null, times: EventTimes, until: DateTime | null): readonly Span[] {
    const last = until?.isBefore(this.lastSingleDay) ? until : this.lastSingleDay;
    const later = parts ? daysOfRrule(parts, times.start, last.epochDay) : [];
    const duration = itemDuration(times);
    return [times.start, ...later.map(day => startOn(times, day))].map(start => ({
      start,
      end: occurrenceEnd(times, start, duration) ?? start,
    }));
  }

  private replacedDay(event: IcsEvent): DateTime | null {
    const { recurrenceId, uid } = event;
    const times = recurrenceId && this.clocks.timesOf(this.series.get(uid) ?? event);
    return times && this.clocks.momentIn(times, recurrenceId);
  }
}

/** One day of a series as an event of its own, which keeps its place in the series. */
function singleDay(first: CalendarEvent, { start, end }: Span): CalendarEvent {
  return first.copyWith({
    id: '',
    start,
    end,
    recurrenceId: outsideDayName(first, start),
    recurrenceIdDate: start,
  });
}

function startOn({ start }: Span, epochDay: number): DateTime {
  return start.addDays(epochDay - start.epochDay);
}

/** Some programs write a line break where there is no text. */
function unlessBlank(text: string): string {
  return text.trim() === '' ? '' : text;
}
