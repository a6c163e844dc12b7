import type { Changes } from '../../base/record/record_fields.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';

interface RecordFields {
  readonly uuid: string;
  readonly remoteId: string;
  readonly isSync: boolean;
  readonly isDelete: boolean;
  readonly updatedAtMs: number;
  readonly syncError: string;
  readonly unknownFields: JsonObject | null;
}

/** The fields that lie in the JSON form of a record. */
export type JsonFields<Fields> = Omit<Fields, Exclude<keyof RecordFields, 'uuid'>>;

/** What terms, courses and adjustments have in common. The marks for the cloud lie beside their JSON form. */
export abstract class CourseRecord implements RecordFields {
  /** Unique among all three kinds. */
  readonly uuid: string;
  /** The id that the cloud has given; empty until it has the record. */
  readonly remoteId: string;
  /** Whether the cloud has the record as it is. */
  readonly isSync: boolean;
  /** Other versions of the app mark deleted records so, and keep them until the cloud knows. Here they are removed. */
  readonly isDelete: boolean;
  /**
   * When the record was changed: milliseconds since 1970, 0 until it is stored; in seconds, by the clock of the
   * service, once that has it.
   */
  readonly updatedAtMs: number;
  /** Why the cloud did not take the record. */
  readonly syncError: string;
  /** Fields that a later version of the app has written. */
  readonly unknownFields: JsonObject | null;

  constructor(values: Changes<RecordFields> & Pick<RecordFields, 'uuid'>) {
    this.uuid = values.uuid;
    this.remoteId = values.remoteId ?? '';
    this.isSync = values.isSync ?? false;
    this.isDelete = values.isDelete ?? false;
    this.updatedAtMs = values.updatedAtMs ?? 0;
    this.syncError = values.syncError ?? '';
    this.unknownFields = values.unknownFields ?? null;
  }
}

/** When a record was changed, in milliseconds, whoever has counted it. */
export function changeTimeOf({ updatedAtMs }: Pick<CourseRecord, 'updatedAtMs'>): number {
  return updatedAtMs < 1e11 ? updatedAtMs * 1000 : updatedAtMs;
}

/** Reads a day, without a time of day. Null for what is no date. */
export function readDay(value: unknown): DateTime | null {
  return DateTime.parse(textForm(value) ?? '')?.date ?? null;
}

/**
 * Reads a day that a record cannot do without. If today took its place, the record would stand on another day at each
 * start.
 */
export function readNeededDay(value: unknown, name: string): DateTime {
  const day = readDay(value);
  if (!day) throw new FormatError(`无效的日期：${name}`);
  return day;
}
