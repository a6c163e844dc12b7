import { SyncStatus } from '../../app_state/enumerations.ts';
import type { Changes, FieldsOf, StoredForm } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readDate, readInteger, readText, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';

export type SyncFields = FieldsOf<SyncRecord>;

/** What every record carries that is kept in step with the cloud or with an outside calendar. */
export class SyncRecord {
  /** The record's id at the other side; empty until it has one. */
  readonly remoteId: string;
  readonly createdAt: DateTime | null;
  readonly updatedAt: DateTime | null;
  readonly deletedAt: DateTime | null;
  readonly syncStatus: SyncStatus;
  readonly syncRetryCount: number;
  readonly lastSyncAttempt: DateTime | null;
  readonly syncError: string | null;

  constructor(values: Changes<SyncFields>) {
    this.remoteId = values.remoteId ?? '';
    this.createdAt = values.createdAt ?? null;
    this.updatedAt = values.updatedAt ?? null;
    this.deletedAt = values.deletedAt ?? null;
    this.syncStatus = values.syncStatus ?? 'pending';
    this.syncRetryCount = values.syncRetryCount ?? 0;
    this.lastSyncAttempt = values.lastSyncAttempt ?? null;
    this.syncError = values.syncError ?? null;
  }
}

/** Sync fields of a record that nobody else has yet. A copy takes them in place of those of its original. */
export const newRecord = {
  remoteId: '',
  createdAt: null,
  updatedAt: null,
  syncStatus: 'pending',
  syncRetryCount: 0,
  lastSyncAttempt: null,
  syncError: null,
} as const;

export function syncFieldsToJson(record: SyncFields): StoredForm<SyncFields> {
  return {
    remoteId: record.remoteId,
    createdAt: record.createdAt?.toIso() ?? null,
    updatedAt: record.updatedAt?.toIso() ?? null,
    deletedAt: record.deletedAt?.toIso() ?? null,
    syncStatus: SyncStatus.indexOf(record.syncStatus),
    syncRetryCount: record.syncRetryCount,
    lastSyncAttempt: record.lastSyncAttempt?.toIso() ?? null,
    syncError: record.syncError,
  };
}

export function readSyncFields(json: JsonObject): SyncFields {
  const createdAt = readDate(json.createdAt);
  return {
    remoteId: readText(json.remoteId) ?? '',
    createdAt,
    // Most records were never changed: the same text is not parsed twice.
    updatedAt: json.updatedAt === json.createdAt ? createdAt : readDate(json.updatedAt),
    deletedAt: readDate(json.deletedAt),
    syncStatus: SyncStatus.at(json.syncStatus ?? 0),
    syncRetryCount: readInteger(json.syncRetryCount) ?? 0,
    lastSyncAttempt: readDate(json.lastSyncAttempt),
    syncError: readText(json.syncError),
  };
}

/** Reads sync fields also from lists inside a row, where earlier versions have left numbers as texts. */
export function readLooseSyncFields(json: JsonObject): SyncFields {
  return readSyncFields({
    ...json,
    remoteId: textForm(json.remoteId),
    syncStatus: parseInteger(json.syncStatus) ?? 0,
    syncRetryCount: parseInteger(json.syncRetryCount) ?? 0,
  });
}

/** Sync fields of a record that the other side has in this version. */
export const inStep = { syncStatus: 'synced', syncRetryCount: 0, syncError: null } as const;

/** Whether the record was saved here and has not been confirmed since. */
export function isMarkedUnsent({ syncStatus }: Pick<SyncFields, 'syncStatus'>): boolean {
  return syncStatus !== 'synced' && syncStatus !== 'localOnly';
}
