import { parseInteger } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, SqlRunner } from '../../platform/sqlite.ts';
import { lastIdOf } from '../../storage/dated_item_database.ts';
import { writeRowsOf } from '../../storage/item_file.ts';
import { fileSchema } from '../../storage/table_schema.ts';
import { queueColumns, SyncQueueEntry } from './sync_queue_entry.ts';

const schema = fileSchema({
  version: 6,
  tables: {
    sync_queue: { columns: queueColumns },
    sync_meta: { columns: { key: 'TEXT PRIMARY KEY', value: 'TEXT NOT NULL' } },
    // Rows of the cloud that could not be applied yet.
    cloud_pull_recovery: {
      columns: {
        account_id: 'TEXT NOT NULL',
        data_type: 'INTEGER NOT NULL',
        identity: 'TEXT NOT NULL',
        wire: 'TEXT NOT NULL',
      },
      primaryKey: 'account_id, data_type, identity',
    },
  },
});

const columns = Object.keys(queueColumns);
const writeRows = writeRowsOf({ name: 'sync_queue', columns });

/**
 * What most entries lack, since they were never tried. It is read as one value: thousands may wait, and each value
 * costs. A payload is read for deletions only; what else is to be sent comes from the stores.
 */
const rare = Object.entries({
  retryCount: 'nullif(retryCount, 0)',
  nextRetryTime: 'nextRetryTime',
  errorMessage: 'errorMessage',
  errorCode: 'errorCode',
  remoteId: 'remoteId',
  firstCreate: 'firstCreate',
  previous: 'previous',
  sent: 'sent',
  payload: "iif(operationType = 'delete', payload, NULL)",
});
const readRows = `SELECT id, entityId, entityType, operationType, createdAt, categoryId,
  CASE
    WHEN operationType <> 'delete' AND payload <> '' AND NOT json_valid(payload) THEN 'unreadable'
    WHEN coalesce(${rare.map(([, value]) => value)}) IS NULL THEN NULL
    ELSE json_object(${rare.map(([name, value]) => `'${name}', CAST(${value} AS TEXT)`)})
  END AS rest
  FROM sync_queue WHERE id > ? ORDER BY id LIMIT ?`;
/** Few enough for the window to draw and answer between two reads. */
const rowsPerRead = 3_000;

/** The file sync_queue.db: what waits for a server, and how far the cloud has been read. */
export class SyncQueueDatabase {
  /** Entries that cannot be read. They stay as they are, and are tried again at each load. */
  readonly unreadableEntryIds = new Set<number>();
  readonly database: Database;
  private lastId = 0;

  constructor(databases: Pick<Databases, 'openWhenUsed'>) {
    this.database = databases.openWhenUsed('sync_queue.db', schema);
  }

  get unreadableEntriesMessage(): string | null {
    const { size } = this.unreadableEntryIds;
    return size > 0 ? `${size} 个同步任务无法读取，原始数据已保留，请重试或联系支持` : null;
  }

  /** An id for a new row. None is ever given twice. */
  newId(): number {
    this.lastId++;
    return this.lastId;
  }

  async loadEntries(): Promise<readonly SyncQueueEntry[]> {
    this.lastId = await lastIdOf(this.database, 'sync_queue');
    this.unreadableEntryIds.clear();
    const entries: SyncQueueEntry[] = [];
    let rows = await this.readRows(Number.MIN_SAFE_INTEGER);
    while (rows.length > 0) {
      const next = this.readRows(Number(rows.at(-1)?.id));
      entries.push(...rows.flatMap(row => this.readEntry(row) ?? []));
      rows = await next;
    }
    return entries;
  }

  /** The rows that cannot be read, as they are. */
  readUnreadable(): Promise<readonly SqlRow[]> {
    const ids = JSON.stringify([...this.unreadableEntryIds]);
    const sql = 'SELECT * FROM sync_queue WHERE id IN (SELECT value FROM json_each(?))';
    return runWithReopen(() => this.database.query(sql, [ids]));
  }

  async removeUnreadable(ids: readonly number[]): Promise<void> {
    if (ids.length === 0) return;
    await this.saveEntries([], ids);
    for (const id of ids) this.unreadableEntryIds.delete(id);
  }

  /** Takes back the unreadable rows of an account that has returned, under new ids. */
  async keepUnreadable(rows: readonly SqlRow[]): Promise<void> {
    if (rows.length === 0) return;
    const kept = rows.map(row => ({ ...row, id: this.newId() }));
    await this.saveEntries(kept, []);
    for (const { id } of kept) this.unreadableEntryIds.add(id);
  }

  /** Writes and removes rows: all of it or nothing. */
  async saveEntries(rows: readonly SqlRow[], removedIds: readonly number[]): Promise<void> {
    const values = rows.map(row => columns.map(name => row[name]));
    await runWithReopen(() =>
      this.database.batch([
        {
          sql: 'DELETE FROM sync_queue WHERE id IN (SELECT value FROM json_each(?))',
          values: [JSON.stringify(removedIds)],
        },
        { sql: writeRows, values: [JSON.stringify(values)] },
      ]),
    );
  }

  /** Reads a number that was noted. Null for none, and for what is no integer. */
  readMeta(key: string): Promise<number | null> {
    return runWithReopen(() => readMetaOf(this.database, key));
  }

  async writeMeta(key: string, value: number): Promise<void> {
    await runWithReopen(() => writeMetaOf(this.database, key, value));
  }

  async deleteMeta(key: string): Promise<void> {
    await runWithReopen(() => this.database.execute('DELETE FROM sync_meta WHERE key = ?', [key]));
  }

  /** Notes that something is done now, and not again within so many seconds. False: it was done lately. */
  async tryAcquireLease(key: string, seconds: number, now: number): Promise<boolean> {
    return runWithReopen(() =>
      this.database.transaction(async runner => {
        if (((await readMetaOf(runner, key)) ?? 0) > now) return false;
        await writeMetaOf(runner, key, now + seconds * 1000);
        return true;
      }),
    );
  }

  private readRows(after: number): Promise<readonly SqlRow[]> {
    return runWithReopen(() => this.database.query(readRows, [after, rowsPerRead]));
  }

  private readEntry(row: SqlRow): SyncQueueEntry | null {
    try {
      return SyncQueueEntry.fromRow(row.rest === null ? row : { ...row, ...JSON.parse(String(row.rest)) });
    } catch {
      this.unreadableEntryIds.add(Number(row.id));
      console.error(`loadEntries 解析失败: id=${row.id}`);
      return null;
    }
  }
}

async function readMetaOf(runner: SqlRunner, key: string): Promise<number | null> {
  const [row] = await runner.query('SELECT value FROM sync_meta WHERE key = ?', [key]);
  return parseInteger(row?.value);
}

async function writeMetaOf(runner: SqlRunner, key: string, value: number): Promise<void> {
  await runner.execute('REPLACE INTO sync_meta (key, value) VALUES (?, ?)', [key, String(value)]);
}
