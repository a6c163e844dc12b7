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
    // What was pulled and could not be applied yet.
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
 * Most entries were never tried and have none of these; thousands may wait, and each value costs. What is to be sent is
 * read from the stores, but for deletions.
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
/** Few enough that the window draws and answers between them. */
const rowsPerRead = 3_000;

/** The file sync_queue.db: what waits for a server, and how far the cloud has been read. */
export class SyncQueueDatabase {
  /** They stay as they are, and are tried again at each load. */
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

  /** An id is never given twice. */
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

  /** As they are. */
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

  /** They are back, under ids of their own. */
  async keepUnreadable(rows: readonly SqlRow[]): Promise<void> {
    if (rows.length === 0) return;
    const kept = rows.map(row => ({ ...row, id: this.newId() }));
    await this.saveEntries(kept, []);
    for (const { id } of kept) this.unreadableEntryIds.add(id);
  }

  /** All of it or nothing. */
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

  /** Null for none, and for what is no integer. */
  readMeta(key: string): Promise<number | null> {
    return runWithReopen(() => readMetaOf(this.database, key));
  }

  async writeMeta(key: string, value: number): Promise<void> {
    await runWithReopen(() => writeMetaOf(this.database, key, value));
  }

  async deleteMeta(key: string): Promise<void> {
    await runWithReopen(() => this.database.execute('DELETE FROM sync_meta WHERE key = ?', [key]));
  }

  /** For what is not to be done again within so many seconds. False: somebody has done it. */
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
