import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readInteger, readStoredObject, readText } from '../../base/text/stored_values.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import { CycleEntity, type CycleRecord } from '../rules/cycle_entity.ts';

interface RowState {
  /** The id in the cloud; 0 until it has given one. */
  readonly remoteId: number;
  /** Whether the cloud does not have the record as it is. */
  readonly dirty: boolean;
  /** Whether the record is deleted, and kept only until the cloud knows. */
  readonly deleted: boolean;
  /** Grows with each change: as a rule its moment, in milliseconds since 1970. */
  readonly revision: number;
  /** The payload that the cloud had before the first unsent change. Null: it had none, or nobody knows. */
  readonly previous?: JsonObject | null;
}

/** A record as it is stored, and what the cloud has to know of it. */
export class CycleEntityRow implements RowState {
  /** The key that tells the record from all others of an account. */
  readonly entityKey: string;
  /** The record; null for a deleted one. */
  readonly record: CycleRecord | null;
  readonly remoteId: number;
  readonly dirty: boolean;
  readonly deleted: boolean;
  readonly revision: number;
  readonly previous: JsonObject | null;

  /** Fails with a text for the user when the payload is not that of a record. */
  constructor(
    readonly payload: JsonObject,
    { remoteId, dirty, deleted, revision, previous = null }: RowState,
  ) {
    this.entityKey = CycleEntity.keyOf(payload);
    this.record = CycleEntity.validate(payload, deleted);
    this.remoteId = remoteId;
    this.dirty = dirty;
    this.deleted = deleted;
    this.revision = revision;
    this.previous = previous;
  }

  toRow() {
    return {
      entity_key: this.entityKey,
      payload: JSON.stringify(this.payload),
      remote_id: this.remoteId,
      dirty: Number(this.dirty),
      deleted: Number(this.deleted),
      revision: this.revision,
      previous: this.previous && JSON.stringify(this.previous),
    };
  }

  static fromRow(row: SqlRow): CycleEntityRow {
    const payload: unknown = JSON.parse(readText(row.payload) ?? '');
    if (!isJsonObject(payload)) throw new TypeError('An object was expected');
    const read = new CycleEntityRow(payload, {
      remoteId: readInteger(row.remote_id) ?? 0,
      dirty: row.dirty === 1,
      deleted: row.deleted === 1,
      revision: readInteger(row.revision) ?? 0,
      previous: readStoredObject(row.previous),
    });
    const isOwn = read.entityKey === row.entity_key && read.remoteId >= 0 && read.revision >= 0;
    if (!isOwn) throw new TypeError('The payload belongs to another row');
    return read;
  }
}
