import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { occurrencesOf } from '../../events/range/occurrences.ts';
import { ownUidOf, replacedDate, seriesUidOf } from '../../events/series/detached_exceptions.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { dayOfSeries } from './days_like_series.ts';
import {
  type FileNote,
  type FilePart,
  fileParts,
  notedSums,
  noteOfMark,
  type PartSums,
  sumsOf,
} from './file_note.ts';
import type { ImportMemory } from './import_memory.ts';

/**
 * What an event of a file is to the calendar that it is for. It may be there as the file had it before ('changed'), or with
 * changes of the user's that no file takes back ('kept'), or was deleted here ('deleted').
 */
type FileEventState = 'new' | 'known' | 'changed' | 'kept' | 'deleted';

interface Finding {
  readonly state: FileEventState;
  /** The stored event of the same name. */
  readonly stored?: CalendarEvent | undefined;
  /** Parts that are new in the file alone. */
  readonly parts?: readonly FilePart[];
  /** Parts that were changed there and here, each in its own way. */
  readonly disputed?: readonly FilePart[];
}

/** Tells what of a file is new. */
export class KnownEvents {
  private readonly byUid = new Map<string, CalendarEvent[]>();
  private readonly byTitle = new Map<string, CalendarEvent[]>();
  private readonly seriesOfFile = new Map<string, CalendarEvent>();
  /** The days of the file that were changed alone: their series leaves them out, and yet they are not cancelled. */
  private readonly changedDays = new Set<string>();

  constructor(
    stored: readonly CalendarEvent[],
    file: readonly CalendarEvent[],
    private readonly memory: Pick<ImportMemory, 'find'>,
    private readonly expander: RecurrenceExpander,
  ) {
    for (const event of stored) {
      // An event that was made here is exported with its id for a uid.
      for (const uid of new Set([event.id, ownUidOf(event)])) addTo(this.byUid, uid, event);
      addTo(this.byTitle, event.title.trim(), event);
    }
    for (const event of file) {
      if (event.recurrence) this.seriesOfFile.set(event.icsUid, event);
      if (event.recurrenceIdDate) this.changedDays.add(dayKey(event.icsUid, event.recurrenceIdDate));
    }
  }

  find(event: CalendarEvent): Finding {
    const note = this.memory.find(event.categoryId, fileNameOf(event));
    if (event.icsUid === '') {
      return { state: this.takesPlace(event) ? 'known' : note === undefined ? 'new' : 'deleted' };
    }
    const stored = this.findStored(event, note !== undefined);
    if (stored) return this.compare(event, stored, note);
    if (this.isDayWithoutRule(event)) return { state: 'known' };
    return { state: note !== undefined || this.isTakenAway(event) ? 'deleted' : 'new' };
  }

  /** The stored event that the file means. What this calendar has imported may lie in another one by now. */
  private findStored(event: CalendarEvent, wasImported: boolean): CalendarEvent | undefined {
    const uid = ownUidOf(event);
    return this.inCalendar(event, uid)[0] ?? (wasImported ? this.byUid.get(uid)?.[0] : undefined);
  }

  private inCalendar({ categoryId }: CalendarEvent, uid: string): readonly CalendarEvent[] {
    return (this.byUid.get(uid) ?? []).filter(event => event.categoryId === categoryId);
  }

  /**
   * Whether the event is a day of a series that is stored here. Days of one without a rule for other programs are
   * exported alone: "ID__2027-03-21".
   */
  private isDayWithoutRule(event: CalendarEvent): boolean {
    const [, seriesId] = /^(.+)__\d{4}-\d\d-\d\d/.exec(ownUidOf(event)) ?? [];
    return seriesId !== undefined && this.inCalendar(event, seriesId).length > 0;
  }

  /**
   * Compares an event with the stored one, part by part, as everything is merged: what was changed here stays, and the
   * rest is as the file has it now.
   */
  private compare(event: CalendarEvent, stored: CalendarEvent, known: FileNote | undefined): Finding {
    // What the event itself says of its file is as new as any device of the user's knows it.
    const note = this.noteOfDay(stored) ?? noteOfMark(stored.fileMark) ?? known;
    const [inFile, here] = [event, stored].map(sumsOf) as [PartSums, PartSums];
    const others = fileParts.filter(part => inFile[part] !== here[part]);
    const isCancelled = this.hasCancelled(event, stored);
    if (others.length === 0 && !isCancelled) return { state: 'known', stored };
    // This file is older than the last one.
    if (note && event.updatedAt && event.updatedAt.instant < note.changedAt)
      return { state: 'known', stored };
    // An event that came before there were notes was never changed here when its last change is as old as itself.
    const isAsItCame = stored.icsUid !== '' && stored.createdAt?.instant === stored.updatedAt?.instant;
    if (!note && !isAsItCame) return { state: 'known', stored };
    const former = note ? notedSums(note, stored, event) : here;
    const parts = others.filter(part => former?.[part] === here[part]);
    const disputed = others.filter(part => !parts.includes(part) && former?.[part] !== inFile[part]);
    const hasNews = parts.length > 0 || (isCancelled && !disputed.includes('recurrence'));
    return { state: hasNews ? 'changed' : disputed.length > 0 ? 'kept' : 'known', stored, parts, disputed };
  }

  /** The note of a day that was changed alone here: to the file it is a day of its series. */
  private noteOfDay(stored: CalendarEvent): FileNote | undefined {
    const uid = seriesUidOf(stored);
    if (uid === stored.icsUid) return undefined;
    const series = this.inCalendar(stored, uid).find(({ recurrence }) => recurrence);
    const [note, date] = series ? [noteOfMark(series.fileMark), replacedDate(stored, series)] : [];
    if (!series || !note || !date) return undefined;
    const [former, ofSeries, ofDay] = [
      notedSums(note, series),
      sumsOf(series),
      sumsOf(dayOfSeries(series, date)),
    ];
    const content = fileParts.map(part => (former?.[part] === ofSeries[part] ? ofDay[part] : '')).join(' ');
    return { ...note, content };
  }

  private hasCancelled({ icsUid, exDates }: CalendarEvent, stored: CalendarEvent): boolean {
    const known = new Set(stored.exDates?.map(({ epochDay }) => epochDay));
    return (exDates ?? []).some(
      day => !known.has(day.epochDay) && !this.changedDays.has(dayKey(icsUid, day)),
    );
  }

  /**
   * Whether the event is a day that the series has in the file, but no more here: it was deleted, or went with all
   * later ones.
   */
  private isTakenAway(event: CalendarEvent): boolean {
    const series = this.inCalendar(event, event.icsUid).find(({ recurrence }) => recurrence);
    const day = series && replacedDate(event, series);
    const isDayOf = (other: CalendarEvent | undefined) =>
      other !== undefined && day && daysOfSeries(this.expander, other, day, day).length > 0;
    return (
      isDayOf(this.seriesOfFile.get(event.icsUid)?.copyWith({ exDates: null })) === true && !isDayOf(series)
    );
  }

  /**
   * Whether the same title stands at the same time, which makes it the same event: tables and some files have no uids.
   */
  private takesPlace(event: CalendarEvent): boolean {
    const { epochDay = 0 } = event.deviceStart() ?? {};
    const time = timeText(event, event);
    return (this.byTitle.get(event.title.trim()) ?? []).some(
      other =>
        other.categoryId === event.categoryId &&
        (other.recurrence !== null || event.recurrence === null) &&
        occurrencesOf(other, { first: epochDay, last: epochDay }, this.expander).some(
          occurrence => timeText(other, occurrence) === time,
        ),
    );
  }
}

/** The name by which a later file tells the same event. */
export function fileNameOf(event: CalendarEvent): string {
  return event.icsUid === '' ? `${event.title.trim()} ${timeText(event, event)}` : ownUidOf(event);
}

function addTo(events: Map<string, CalendarEvent[]>, key: string, event: CalendarEvent): void {
  const others = events.get(key);
  if (others) others.push(event);
  else events.set(key, [event]);
}

function dayKey(uid: string, day: DateTime): string {
  return `${uid} ${day.epochDay}`;
}

/** When an event takes place on the clock of the device, as a text. */
function timeText(event: CalendarEvent, { start, end }: Pick<CalendarEvent, 'start' | 'end'>): string {
  const times = [event.deviceStart(start), event.deviceEnd(end ?? start)];
  return `${times.map(time => time?.asWall().toIso().slice(0, 16)).join()} ${event.allDay}`;
}
