import { SyncEntityType, SyncOperationType } from '../../app_state/enumerations.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readDate, readStoredList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { SqlRow, SqlValue } from '../../platform/sqlite.ts';

export const queueColumns = {
  id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
  entityId: 'TEXT',
  entityType: 'TEXT',
  operationType: 'TEXT',
  payload: 'TEXT',
  createdAt: 'TEXT',
  retryCount: 'INTEGER',
  nextRetryTime: 'TEXT',
  errorMessage: 'TEXT',
  errorCode: 'INTEGER',
  remoteId: 'TEXT',
  categoryId: 'TEXT',
  firstCreate: 'TEXT',
  previous: 'TEXT',
  sent: 'TEXT',
};
type QueueColumn = keyof typeof queueColumns;

/** The key for what the record belonged to, in the payload of a deletion. */
export const ownersKey = 'owners';

type EntryFields = Omit<FieldsOf<SyncQueueEntry>, 'key'>;
type EntryIdentity = Pick<EntryFields, 'entityType' | 'entityId' | 'operationType' | 'createdAt'>;

/** The fields of an entry that was never tried, or has changed since. */
export const untried = { retryCount: 0, nextRetryTime: null, errorMessage: null, errorCode: null } as const;

/** A change that waits until its server has it. There is one for each record: what comes later is merged into it. */
export class SyncQueueEntry {
  /** The id of its row; 0 before it has one. */
  readonly id: number;
  readonly entityType: SyncEntityType;
  readonly entityId: string;
  readonly operationType: SyncOperationType;
  readonly createdAt: DateTime;
  readonly retryCount: number;
  /** The entry is not tried again before this time. */
  readonly nextRetryTime: DateTime | null;
  readonly errorMessage: string | null;
  readonly errorCode: number | null;
  /** The id that the server gave the record; empty until then. */
  readonly remoteId: string;
  readonly categoryId: string;
  /** What the first request to create the record said, while nobody knows whether it has arrived. */
  readonly firstCreate: string | null;
  /** The text of the record as its server has it, where that is known. */
  readonly previous: string | null;
  /**
   * Only for linked calendars: the texts of the record as requests have had it since `previous`, the last one first;
   * null for its deletion.
   */
  readonly sent: readonly (string | null)[];
  /**
   * What a deletion says. What else is sent is read from the store: a second copy would cost as much as the records.
   */
  readonly payload: JsonObject | null;
  /** Rises with each later change: who sends the entry sees that it is not the same any more. */
  readonly revision: number;

  constructor(values: EntryIdentity & Changes<EntryFields>) {
    this.id = values.id ?? 0;
    this.entityType = values.entityType;
    this.entityId = values.entityId;
    this.operationType = values.operationType;
    this.createdAt = values.createdAt;
    this.retryCount = values.retryCount ?? 0;
    this.nextRetryTime = values.nextRetryTime ?? null;
    this.errorMessage = values.errorMessage ?? null;
    this.errorCode = values.errorCode ?? null;
    this.remoteId = values.remoteId ?? '';
    this.categoryId = values.categoryId ?? '';
    this.firstCreate = values.firstCreate ?? null;
    this.previous = values.previous ?? null;
    this.sent = values.sent ?? [];
    this.payload = values.payload ?? null;
    this.revision = values.revision ?? 0;
  }

  get key(): string {
    return entryKey(this.entityType, this.entityId);
  }

  get isDeletion(): boolean {
    return this.operationType === 'delete';
  }

  /** Whether the record belonged to that of `owner`, and may have been deleted with it. */
  isPartOf(owner: SyncQueueEntry): boolean {
    const owners = this.payload?.[ownersKey];
    return Array.isArray(owners) && owners.includes(owner.key);
  }

  copyWith(changes: Changes<EntryFields>): SyncQueueEntry {
    return new SyncQueueEntry(changedFields<EntryFields>(this, changes));
  }

  toRow(): Readonly<Record<QueueColumn, SqlValue>> {
    return {
      id: this.id,
      entityId: this.entityId,
      entityType: this.entityType,
      operationType: this.operationType,
      payload: this.payload && JSON.stringify(this.payload),
      createdAt: this.createdAt.toIso(),
      retryCount: this.retryCount,
      nextRetryTime: this.nextRetryTime?.toIso() ?? null,
      errorMessage: this.errorMessage,
      errorCode: this.errorCode,
      remoteId: this.remoteId || null,
      categoryId: this.categoryId || null,
      firstCreate: this.firstCreate,
      previous: this.previous,
      sent: this.sent.length > 0 ? JSON.stringify(this.sent) : null,
    };
  }

  /** Fails for what only another version of the app may know. */
  static fromRow(row: SqlRow): SyncQueueEntry {
    const entityType = SyncEntityType.values.find(type => type === (row.entityType ?? 'event'));
    const operationType = SyncOperationType.values.find(type => type === row.operationType);
    if (!entityType || !operationType) throw new TypeError('未知同步任务类型');
    if (typeof row.entityId !== 'string') throw new TypeError('同步任务内容无法读取');
    const remoteId = textForm(row.remoteId) ?? '';
    return new SyncQueueEntry({
      id: Number(row.id),
      entityType,
      entityId: row.entityId,
      operationType,
      createdAt: readDate(row.createdAt) ?? DateTime.fromInstant(0),
      retryCount: parseInteger(row.retryCount) ?? 0,
      nextRetryTime: readDate(row.nextRetryTime),
      errorMessage: textForm(row.errorMessage),
      errorCode: parseInteger(row.errorCode),
      // Some kinds write 0 for no id.
      remoteId: remoteId === '0' ? '' : remoteId,
      categoryId: textForm(row.categoryId) ?? '',
      firstCreate: textForm(row.firstCreate),
      previous: textForm(row.previous),
      sent: decodeList(row.sent),
      payload: decodeObject(row.payload),
    });
  }
}

export function entryKey(entityType: SyncEntityType, entityId: string): string {
  return `${entityType} ${entityId}`;
}

function decodeList(text: unknown): readonly (string | null)[] {
  try {
    return (readStoredList(text) ?? []).map(textForm);
  } catch {
    return [];
  }
}

/** Null for what is no object: a deletion holds without it. */
function decodeObject(text: unknown): JsonObject | null {
  if (text === undefined || text === null) return null;
  try {
    const json: unknown = JSON.parse(String(text));
    return isJsonObject(json) ? json : null;
  } catch {
    return null;
  }
}
