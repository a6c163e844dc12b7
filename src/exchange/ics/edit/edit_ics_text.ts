import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';
import { refuseUnheldRepeat } from './edit_repeat.ts';
import { isAmong } from './edit_times.ts';
import { EventFile, nameInFile } from './event_file.ts';
import { textsOfAll, withUserChanges } from './field_changes.ts';
import type { IcsBlock } from './ics_block.ts';
import { isSameInFile, stamp, writeEvent } from './write_event.ts';

/**
 * How the events of one file change: an event alone, or a series with its changed days. The same event has the same id
 * in both lists.
 */
export interface FileChange {
  /** The events as the file has them. */
  readonly previous: readonly CalendarEvent[];
  /** The events as the file is to have them. */
  readonly wanted: readonly CalendarEvent[];
  readonly instant: number;
}

/** The file as it is to be, with all that others have written into it. Null when nothing is left of it. */
export function editIcsText(text: string, change: FileChange): string | null {
  return new FamilyFile(text, change.previous).write(change);
}

/**
 * A file of its own for what has left another one: with its guests, links and notes. `origin` is the event there that it was
 * a part of.
 */
export function copyIcsText(text: string, origin: CalendarEvent, change: FileChange): string | null {
  const file = new FamilyFile(text, change.previous);
  return file.leaveAlone(origin, change.wanted) ? file.write(change, true) : null;
}

class FamilyFile {
  private readonly file: EventFile;
  /** The components of the events, by the ids that these have here. */
  private readonly blocks = new Map<string, IcsBlock>();
  private readonly previous: Map<string, CalendarEvent>;

  /** The texts that were changed in the same way on all days of a series. */
  private textsOfAll: Partial<CalendarEvent> = {};

  constructor(
    private readonly text: string,
    previous: readonly CalendarEvent[],
  ) {
    this.file = new EventFile(text);
    this.previous = new Map(previous.map(event => [event.id, event]));
    for (const event of previous) this.note(event.id, this.file.find(nameInFile(event)));
  }

  /** Leaves only what goes into a file of its own, under another uid. False when `origin` is not in the file. */
  leaveAlone(origin: CalendarEvent, wanted: readonly CalendarEvent[]): boolean {
    const { file, blocks } = this;
    const block = file.find(nameInFile(origin));
    const whole = wanted.find(({ recurrenceId }) => recurrenceId === '');
    if (!block || !whole) return false;
    const { uid } = nameInFile(whole);
    const kept = new Set([block, ...wanted.flatMap(({ id }) => blocks.get(id) ?? [])]);
    file.remove(event => !kept.has(event));
    const isKept = new Set(wanted.map(({ id }) => id));
    for (const id of this.previous.keys()) if (!isKept.has(id)) this.previous.delete(id);
    this.note(whole.id, block);
    for (const event of kept) event.setLines('UID', [`UID:${uid}`]);
    for (const name of ['RECURRENCE-ID', 'RDATE', 'EXDATE', 'SEQUENCE', 'CREATED']) block.setLines(name, []);
    return true;
  }

  write({ wanted, instant }: FileChange, isNew = false): string | null {
    const { file } = this;
    if (wanted.length === 0) return this.removeAll();
    const series = wanted.find(({ recurrenceId }) => recurrenceId === '') ?? null;
    if (!series) this.textsOfAll = textsOfAll([...this.previous.values()], wanted);
    const isStaying = new Set(wanted.map(({ id }) => id));
    const gone = [...this.previous.values()].filter(({ id }) => !isStaying.has(id));
    const days = wanted.filter(event => event !== series);
    const steps = [
      ...gone.map(event => () => this.remove(event, series, instant)),
      () => (series ? this.writeWhole(series, days, instant) : this.writeTextsOfAll(wanted, instant)),
      ...days.map(day => () => this.writeDay(day, series, instant)),
      () => series !== null && this.settleDays(series),
    ];
    const isChanged = steps.map(step => step()).includes(true);
    if (file.events.length === 0) return null;
    return isChanged || isNew ? file.toString() : this.text;
  }

  private writeWhole(event: CalendarEvent, days: readonly CalendarEvent[], instant: number): boolean {
    const { file, blocks } = this;
    const block = blocks.get(event.id) ?? file.find(nameInFile(event));
    if (!block) return false;
    const theirs = file.read(block);
    // A day that gets a part of its own needs no exclusion.
    const added = days.flatMap(({ id, recurrenceIdDate }) =>
      blocks.has(id) ? [] : (recurrenceIdDate ?? []),
    );
    const exDates = event.exDates?.filter(date => !isAmong([date], added)) ?? null;
    const wanted = this.changedIn(event.copyWith({ exDates }), theirs);
    return writeEvent({ file, block, theirs, wanted, instant });
  }

  /** Sees to it that a series leaves out just the wanted days, wherever it has moved. */
  private settleDays(series: CalendarEvent): boolean {
    const { file } = this;
    const block = file.find(nameInFile(series));
    const times = block && file.timesOf(block);
    if (!series.recurrence || !times) return false;
    const replaced = file.changedDays(block).map(({ day }) => day);
    const wanted = (series.exDates ?? []).filter(date => !isAmong([date], replaced));
    const there = file.excludedDays(block);
    if (isAmong(wanted, there) && isAmong(there, wanted)) return false;
    file.setExcludedDays(
      block,
      times,
      wanted.map(date => exclusionDateFor(times, date)),
    );
    return true;
  }

  private writeTextsOfAll([first]: readonly CalendarEvent[], instant: number): boolean {
    const { file, textsOfAll } = this;
    const block = first && file.find({ ...nameInFile(first), recurrenceId: '' });
    const theirs = block && file.readDay(block);
    return theirs ? writeEvent({ file, block, theirs, wanted: theirs.copyWith(textsOfAll), instant }) : false;
  }

  private writeDay(event: CalendarEvent, series: CalendarEvent | null, instant: number): boolean {
    const { file } = this;
    const previous = this.previous.get(event.id);
    const name = nameInFile(event);
    const known = this.blocks.get(event.id) ?? file.find(name);
    // When a series is stored day by day, most days have no component of their own.
    if (!known && previous && !series && isSameInFile(previous.copyWith(this.textsOfAll), event))
      return false;
    refuseUnheldRepeat(event);
    const block = known ?? file.addDay(name);
    if (!block) return false;
    const isMoved = this.nameDay(block, event, series);
    const theirs = file.read(block);
    const isWritten = writeEvent({ file, block, theirs, wanted: this.changedIn(event, theirs), instant });
    return !known || isMoved || isWritten;
  }

  private changedIn(event: CalendarEvent, theirs: CalendarEvent | null): CalendarEvent {
    const previous = this.previous.get(event.id);
    return previous && theirs ? withUserChanges(theirs, previous, event) : event;
  }

  /** Names the day of the series for which a changed one stands: it may be another by now. */
  private nameDay(
    block: IcsBlock,
    { recurrenceIdDate: date }: CalendarEvent,
    series: CalendarEvent | null,
  ): boolean {
    const { file } = this;
    const whole = series && file.find(nameInFile(series));
    const times = whole && file.timesOf(whole);
    const named = whole && file.changedDays(whole).find(one => one.block === block);
    if (!times || !date || named?.day.isSameDay(date)) return false;
    block.setLines('RECURRENCE-ID', [file.timeLine('RECURRENCE-ID', times, date)]);
    return true;
  }

  /** Removes all events of the file, also the later days of a series of which the app has only the next ones. */
  private removeAll(): string | null {
    const { file } = this;
    const uids = new Set([...this.previous.values()].map(event => nameInFile(event).uid));
    const gone = new Set([...uids].flatMap(uid => file.eventsOf(uid)));
    file.remove(event => gone.has(event));
    return file.events.length > 0 ? file.toString() : null;
  }

  private remove(event: CalendarEvent, series: CalendarEvent | null, instant: number): boolean {
    const { file } = this;
    const name = nameInFile(event);
    const block = this.blocks.get(event.id);
    if (event.recurrenceId === '') {
      file.remove(one => one === block);
      return block !== undefined;
    }
    const whole = file.find({ ...name, recurrenceId: '' });
    const day = file.dayNamed(name);
    if (block !== undefined) file.remove(one => one === block);
    // A series that stands here says itself which days it leaves out.
    const times = !series?.recurrence && whole && file.timesOf(whole);
    if (!whole || !times || !day || file.isExcluded(whole, day)) return block !== undefined;
    file.addExcludedDays(whole, times, [day]);
    stamp(whole, instant, true);
    return true;
  }

  private note(id: string, block: IcsBlock | null): void {
    if (block) this.blocks.set(id, block);
  }
}
