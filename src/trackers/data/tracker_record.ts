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
  /** 类别, free inside the item. */
  readonly type: string;
  readonly desc: string;
  readonly unit: string;
  /** As it was written; empty when the record only says that it happened. */
  readonly value: string;
  /** What the clock showed, wherever that was. */
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  /** The day of the todo whose tick belongs to it; empty for none. */
  readonly todoOccurrenceKey: string;
  /** Made by a tick, and gone when that is taken back. */
  readonly todoAutoCheckIn: boolean;
  /** Kept until the cloud has been told. */
  readonly isDeleted: boolean;
  readonly needsCloudSync: boolean;
  /** 0 until the cloud has it. */
  readonly serverRevision: number;
  /** Milliseconds since 1970. */
  readonly updatedAt: number;
  /** What only a newer version of the app knows. */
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

  /** Without a zone, as the user read it from the clock. */
  get time(): DateTime {
    return DateTime.wall(this.year, this.month, this.day, this.hour, this.minute);
  }

  /** The number of its day since 1970: two of them tell how many days lie between. */
  get epochDay(): number {
    return epochDayOf(this.year, this.month, this.day);
  }

  /** Damaged ones may have none; no calendar shows them. */
  get hasDay(): boolean {
    return this.year > 0 && this.month > 0 && this.day > 0;
  }

  copyWith(changes: Changes<TrackerRecordFields>): TrackerRecord {
    return new TrackerRecord(changedFields<TrackerRecordFields>(this, changes));
  }
}

/** For a new record, or one that is moved. */
export function recordTimeOf({ year, month, day, hour, minute }: DateTime) {
  return { year, month, day, hour, minute };
}

/** The newest first. */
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

/** Of two items by their newest records; one without any comes last. */
export function compareNewest(a: TrackerRecord | undefined, b: TrackerRecord | undefined): number {
  return a && b ? compareRecords(a, b) : Number(Boolean(b)) - Number(Boolean(a));
}
