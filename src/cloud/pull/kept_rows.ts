import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Statement } from '../../platform/sqlite.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { PulledRow } from '../cloud_kind.ts';

/** A row of the service as it came, kept until it is applied. */
export interface KeptRow {
  readonly identity: string;
  readonly wire: string;
}

/** How far the rows of one kind are here. */
export interface PullPosition {
  /** All rows up to there are here, applied or kept. */
  readonly cursor: number;
  /** Of a list that has come in part: the service's name for the rest. Else empty. */
  readonly page: string;
}

const keep = `REPLACE INTO cloud_pull_recovery (account_id, data_type, identity, wire)
  SELECT ?, ?, value ->> 0, value ->> 1 FROM json_each(?)`;
const writeMeta = 'REPLACE INTO sync_meta (key, value) VALUES (?, ?)';
const raiseMeta = `INSERT INTO sync_meta (key, value) VALUES (?, ?)
  ON CONFLICT (key) DO UPDATE SET value = max(CAST(value AS INTEGER), CAST(excluded.value AS INTEGER))`;
const forget = `DELETE FROM cloud_pull_recovery WHERE account_id = ? AND data_type = ?
  AND (identity, wire) IN (SELECT value ->> 0, value ->> 1 FROM json_each(?))`;
const forgetPushed = `DELETE FROM cloud_pull_recovery WHERE account_id = ? AND data_type = ?
  AND identity IN (SELECT value FROM json_each(?))`;

/** What has come from the cloud for one account: in the file of the queue, whatever becomes of the app. */
export class KeptRows {
  constructor(
    private readonly database: Database,
    private readonly run: CloudRun,
  ) {}

  /** By the number of their kind, oldest first. */
  async read(): Promise<ReadonlyMap<number, readonly KeptRow[]>> {
    const rows = await runWithReopen(() =>
      this.database.query(
        'SELECT data_type, identity, wire FROM cloud_pull_recovery WHERE account_id = ? ORDER BY rowid',
        [`${this.run.userId}`],
      ),
    );
    const byType = new Map<number, KeptRow[]>();
    for (const { data_type: type, identity, wire } of rows) {
      const kept = byType.get(Number(type)) ?? [];
      kept.push({ identity: String(identity), wire: String(wire) });
      byType.set(Number(type), kept);
    }
    return byType;
  }

  async hasSome(): Promise<boolean> {
    const rows = await runWithReopen(() =>
      this.database.query('SELECT 1 FROM cloud_pull_recovery WHERE account_id = ? LIMIT 1', [
        `${this.run.userId}`,
      ]),
    );
    return rows.length > 0;
  }

  /** By the number of the kind. */
  async readPositions(): Promise<ReadonlyMap<number, PullPosition>> {
    const rows = await runWithReopen(() =>
      this.database.query(
        "SELECT key, value FROM sync_meta WHERE key GLOB 'cloud_download_*:' || ? || ':*'",
        [`${this.run.userId}`],
      ),
    );
    const values = new Map(rows.map(({ key, value }) => [key, value]));
    const types = new Set([...values.keys()].map(key => Number(String(key).split(':')[2])));
    return new Map(
      [...types].map(type => {
        const { cursor, page } = this.keysOf(type);
        return [
          type,
          { cursor: parseInteger(values.get(cursor)) ?? 0, page: textForm(values.get(page)) ?? '' },
        ];
      }),
    );
  }

  /** The rows and how far they reach, or nothing of it. The cursor never goes back. */
  async journalPulledItems(
    dataType: number,
    rows: readonly KeptRow[],
    position: PullPosition,
  ): Promise<void> {
    const { cursor, page } = this.keysOf(dataType);
    const written: Statement[] = [
      { sql: raiseMeta, values: [cursor, `${position.cursor}`] },
      position.page
        ? { sql: writeMeta, values: [page, position.page] }
        : { sql: 'DELETE FROM sync_meta WHERE key = ?', values: [page] },
    ];
    if (rows.length > 0) written.push({ sql: keep, values: [`${this.run.userId}`, dataType, listed(rows)] });
    await this.write(written);
  }

  /** Those that were replaced meanwhile stay. */
  async forgetStagedRows(dataType: number, rows: readonly KeptRow[]): Promise<void> {
    if (rows.length === 0) return;
    await this.write([{ sql: forget, values: [`${this.run.userId}`, dataType, listed(rows)] }]);
  }

  /** The service has newer versions now: those of this device. */
  async forgetPushedRows(dataType: number, remoteIds: readonly string[]): Promise<void> {
    if (remoteIds.length === 0) return;
    const values = [`${this.run.userId}`, dataType, JSON.stringify(remoteIds)];
    await this.write([{ sql: forgetPushed, values }]);
  }

  /** After a sign-out nothing may come back that says how far the rows were here. */
  private async write(statements: readonly Statement[]): Promise<void> {
    await runWithReopen(async () => {
      if (!this.run.isCurrent()) throw new StaleRunError();
      await this.database.batch(statements);
    });
  }

  private keysOf(dataType: number) {
    const scope = `${this.run.userId}:${dataType}`;
    return { cursor: `cloud_download_cursor:${scope}`, page: `cloud_download_page:${scope}` };
  }
}

function listed(rows: readonly KeptRow[]): string {
  return JSON.stringify(rows.map(({ identity, wire }) => [identity, wire]));
}

/** One of each id, also of what cannot be read. */
export function keptRowOf(value: unknown): KeptRow {
  const wire = JSON.stringify(value) ?? 'null';
  const id = isJsonObject(value) ? (parseInteger(value.id) ?? 0) : 0;
  return { identity: id > 0 ? `${id}` : `invalid:${wire}`, wire };
}

/** Fails for what is no row. */
export function readPulledRow({ wire }: KeptRow): PulledRow {
  const row: unknown = JSON.parse(wire);
  const id = isJsonObject(row) ? (parseInteger(row.id) ?? 0) : 0;
  if (!isJsonObject(row) || id < 1) throw new Error('云同步行身份无效');
  const isDeleted = row.is_delete === true || String(row.is_delete) === '1';
  return {
    id: `${id}`,
    clientId: textForm(row.client_id) ?? '',
    userData: textForm(row.user_data) ?? '',
    data: readData(row, isDeleted),
    isDeleted,
    updateTime: parseInteger(row.update_time) ?? 0,
  };
}

function readData({ data }: JsonObject, isDeleted: boolean): unknown {
  if (typeof data !== 'string' || data === '') return null;
  try {
    return JSON.parse(data);
  } catch (error) {
    // By its id alone it is known what was deleted.
    if (isDeleted) return null;
    throw error;
  }
}
