import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime, epochDayOf } from '../../base/time/date_time.ts';

export type TrackerRecordFields = Omit<FieldsOf<TrackerRecord>, 'time' | 'hasDay' | 'epochDay'>;

/** One entry of a tracker item, to which it belongs by name. */
export class TrackerRecord {
  /** A decimal number, which is never given twice; empty until the record is stored. */
  readonly id: string;
  /** The cloud's id; empty until it has one. */
  readonly remoteId: string;
  readonly name: string;
  /** The category (类别), which the user writes as they like. */
  readonly type: string;
  readonly desc: string;
  readonly unit: string;
  /** The value as it was written; empty when the record only says that it happened. */
  readonly value: string;
  /** Day and time that the clock showed, wherever that was. */
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  /** Names the day of a todo whose tick belongs to the record; empty for none. */
  readonly todoOccurrenceKey: string;
  /** Whether a tick has made the record, which goes when that is taken back. */
  readonly todoAutoCheckIn: boolean;
  /** Set where a tick that is taken back asks to delete its record, and in rows of earlier versions. */
  readonly isDeleted: boolean;
  readonly needsCloudSync: boolean;
  /** The cloud's revision of the record; 0 until the cloud has it. */
  readonly serverRevision: number;
  /** Milliseconds since 1970. */
  readonly updatedAt: number;
  /** Fields that only a newer version of the app knows. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: Changes<TrackerRecordFields>) {
    this.id = values.id ?? '';
    this.remoteId = values.remoteId ?? '';
    this.name = values.name ?? '';
    this.type = values.type ?? '';
    this.desc = values.desc ?? '';
    this.unit = values.unit ?? '';
    this.value = values.value ?? '';
    this.year = values.year ?? 0;
    this.month = values.month ?? 0;
    this.day = values.day ?? 0;
    this.hour = values.hour ?? 0;
    this.minute = values.minute ?? 0;
    this.todoOccurrenceKey = values.todoOccurrenceKey ?? '';
    this.todoAutoCheckIn = values.todoAutoCheckIn ?? false;
    this.isDeleted = values.isDeleted ?? false;
    this.needsCloudSync = values.needsCloudSync ?? false;
    this.serverRevision = values.serverRevision ?? 0;
    this.updatedAt = values.updatedAt ?? 0;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  /** Day and time without a zone, as the user read them from the clock. */
  get time(): DateTime {
    return DateTime.wall(this.year, this.month, this.day, this.hour, this.minute);
  }

  /** The number of the record's day since 1970: two of them tell how many days lie between. */
  get epochDay(): number {
    return epochDayOf(this.year, this.month, this.day);
  }

  /** Whether the record has a day. A damaged one may have none; no calendar shows it. */
  get hasDay(): boolean {
    return this.year > 0 && this.month > 0 && this.day > 0;
  }

  copyWith(changes: Changes<TrackerRecordFields>): TrackerRecord {
    return new TrackerRecord(changedFields<TrackerRecordFields>(this, changes));
  }
}

/** The fields of a record, new or moved, for this time. */
export function recordTimeOf({ year, month, day, hour, minute }: DateTime) {
  return { year, month, day, hour, minute };
}

/** Sorts records, the newest first. */
export function compareRecords(a: TrackerRecord, b: TrackerRecord): number {
  return (
    b.year - a.year ||
    b.month - a.month ||
    b.day - a.day ||
    b.hour - a.hour ||
    b.minute - a.minute ||
    Number(b.id) - Number(a.id)
  );
}

/** Sorts items by their newest records; one without any comes last. */
export function compareNewest(a: TrackerRecord | undefined, b: TrackerRecord | undefined): number {
  return a && b ? compareRecords(a, b) : Number(Boolean(b)) - Number(Boolean(a));
}
