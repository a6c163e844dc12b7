import { canonicalJson } from '../../base/text/canonical_json.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { detachedExceptionsOf, type EventSeriesContext } from '../../events/series/detached_exceptions.ts';
import { exclusionDateFor } from '../../events/series/exclusion_dates.ts';
import { TransferError } from './transfer_error.ts';

/** What others see of an event, and the app has no field for: it travels from server to server. */
export interface EventMarks {
  readonly isFree: boolean;
  readonly privacy: 'public' | 'private' | 'confidential';
}

export const busyAndPublic: EventMarks = { isFree: false, privacy: 'public' };

type Exceptions = ReadonlyMap<string, CalendarEvent>;

/** An event with all that belongs to it, as it was read in one place or is to be in another. */
export class TransferSnapshot {
  constructor(
    readonly master: CalendarEvent,
    /** The changed days of a series, by the date that each replaces ("2026-03-05"). */
    readonly exceptions: Exceptions = new Map(),
    /** What the server calls this state of them; it means something to that server alone. */
    readonly versions: JsonObject = {},
    /** The marks by the same dates, those of the master by "". An event without any is busy and public. */
    readonly marks: ReadonlyMap<string, EventMarks> = new Map(),
  ) {}

  get members(): readonly CalendarEvent[] {
    return [this.master, ...this.exceptions.values()];
  }

  /** Whether the server has changed nothing of it since. */
  hasVersionsOf({ versions }: TransferSnapshot): boolean {
    return canonicalJson(this.versions) === canonicalJson(versions);
  }

  toJson(): JsonObject {
    return {
      master: this.master.toDbMap(),
      exceptions: Object.fromEntries([...this.exceptions].map(([date, event]) => [date, event.toDbMap()])),
      versions: this.versions,
      marks: Object.fromEntries(this.marks),
    };
  }

  /** Reads a noted snapshot. Fails when it is not whole: nothing is moved by half of what was noted. */
  static fromJson(json: unknown): TransferSnapshot {
    const { master, exceptions, versions, marks } = asObject(json);
    return new TransferSnapshot(
      CalendarEvent.fromJson(asObject(master)),
      new Map(
        Object.entries(asObject(exceptions ?? {})).map(([date, event]) => [
          date,
          CalendarEvent.fromJson(asObject(event)),
        ]),
      ),
      asObject(versions ?? {}),
      new Map(Object.entries(asObject(marks ?? {})).map(([date, value]) => [date, readMarks(value)])),
    );
  }
}

/** An event as a server has it: the series first, and after it the days that were changed alone. */
export function snapshotFromServer(
  server: 'CalDAV' | 'Google' | 'Outlook',
  [master, ...days]: readonly CalendarEvent[],
  versions: JsonObject,
  marksOf: (event: CalendarEvent) => EventMarks,
): TransferSnapshot {
  if (!master) throw new TransferError(`${server} 主日程内容不完整`);
  const exceptions = new Map<string, CalendarEvent>();
  const marks = new Map([['', marksOf(master)]]);
  for (const day of days) {
    const date = day.recurrenceIdDate?.formatDateKey();
    if (!date) throw new TransferError('重复实例缺少原始日期');
    if (exceptions.has(date)) throw new TransferError(`${server} 例外原始日期重复`);
    exceptions.set(date, day);
    marks.set(date, marksOf(day));
  }
  return new TransferSnapshot(master, exceptions, versions, marks);
}

/** An event as the app itself has it, with the days of it that were changed alone. */
export function snapshotFromLocalEvents(
  master: CalendarEvent,
  context: EventSeriesContext,
): TransferSnapshot {
  const exceptions = new Map<string, CalendarEvent>();
  for (const { event, date } of detachedExceptionsOf(master, context)) {
    const key = date.formatDateKey();
    if (exceptions.has(key)) throw new TransferError('重复例外的原始日期冲突，原日程已保留');
    exceptions.set(key, event);
  }
  return new TransferSnapshot(master, exceptions);
}

/** The days that a copy leaves out by itself; a changed day stands for its own. */
export function exclusionsForCopy(master: CalendarEvent, exceptions: Exceptions): readonly DateTime[] {
  const dates = (master.exDates ?? []).filter(date => !exceptions.has(date.formatDateKey()));
  return dates.map(date => exclusionDateFor(master, date));
}

/** When the day of a series begins that bears this date. */
export function occurrenceWallStart(master: CalendarEvent, dateKey: string): DateTime {
  const date = DateTime.parse(dateKey);
  if (!date) throw new TypeError('The date of an occurrence is none');
  return exclusionDateFor(master, date);
}

function asObject(value: unknown): JsonObject {
  if (!isJsonObject(value)) throw new TypeError('A noted move is incomplete');
  return value;
}

function readMarks(value: unknown): EventMarks {
  const { isFree, privacy } = asObject(value);
  const isHidden = privacy === 'private' || privacy === 'confidential';
  return { isFree: isFree === true, privacy: isHidden ? privacy : 'public' };
}
