import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Statement } from '../../platform/sqlite.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { PulledRow } from '../cloud_kind.ts';

/** A row of the service as it came, kept until it is applied. Of thousands, each is written and read in its turn. */
export class KeptRow {
  constructor(
    private readonly content: unknown,
    private text = '',
    /** There is one row of each id. */
    readonly identity = identityOf(content),
  ) {}

  /** What is damaged stays where it is until a newer one comes. */
  static stored(identity: string, wire: string): KeptRow {
    try {
      return new KeptRow(JSON.parse(wire), wire, identity);
    } catch {
      return new KeptRow(null, wire, identity);
    }
  }

  get wire(): string {
    this.text ||= JSON.stringify(this.content) ?? 'null';
    return this.text;
  }

  /** Fails for what is no row. */
  read(): PulledRow {
    const row = this.content;
    if (!isJsonObject(row) || idOf(row) < 1) throw new Error('云同步行身份无效');
    const isDeleted = row.is_delete === true || String(row.is_delete) === '1';
    return {
      id: `${idOf(row)}`,
      clientId: textForm(row.client_id) ?? '',
      userData: textForm(row.user_data) ?? '',
      data: readData(row, isDeleted),
      isDeleted,
      updateTime: parseInteger(row.update_time) ?? 0,
    };
  }
}

/** How far the rows of one kind are here. */
export interface PullPosition {
  /** All rows up to there are here, applied or kept. */
  readonly cursor: number;
  /** Of a list that has come in part: the service's name for the rest. Else empty. */
  readonly page: string;
}

/** All of it is stored, or nothing. */
interface RowChanges {
  readonly kept?: readonly KeptRow[];
  readonly applied?: readonly KeptRow[];
  readonly position?: PullPosition | undefined;
}

const keep = 'REPLACE INTO cloud_pull_recovery (account_id, data_type, identity, wire) VALUES (?, ?, ?, ?)';
const writeMeta = 'REPLACE INTO sync_meta (key, value) VALUES (?, ?)';
const raiseMeta = `INSERT INTO sync_meta (key, value) VALUES (?, ?)
  ON CONFLICT (key) DO UPDATE SET value = max(CAST(value AS INTEGER), CAST(excluded.value AS INTEGER))`;
const forget =
  'DELETE FROM cloud_pull_recovery WHERE account_id = ? AND data_type = ? AND identity = ? AND wire = ?';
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
      kept.push(KeptRow.stored(String(identity), String(wire)));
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

  /** Rows that were replaced meanwhile are not forgotten. The cursor never goes back. */
  async store(dataType: number, { kept = [], applied = [], position }: RowChanges): Promise<void> {
    const account = `${this.run.userId}`;
    // Each text is a value of its own: inside another text it would grow with every quote.
    const statementsFor = (sql: string, rows: readonly KeptRow[]) =>
      rows.map(({ identity, wire }) => ({ sql, values: [account, dataType, identity, wire] }));
    await this.write([
      ...statementsFor(forget, applied),
      ...statementsFor(keep, kept),
      ...(position ? this.statementsOf(dataType, position) : []),
    ]);
  }

  /** The service has newer versions now: those of this device. */
  async forgetPushedRows(dataType: number, remoteIds: readonly string[]): Promise<void> {
    if (remoteIds.length === 0) return;
    const values = [`${this.run.userId}`, dataType, JSON.stringify(remoteIds)];
    await this.write([{ sql: forgetPushed, values }]);
  }

  /** After a sign-out nothing may come back that says how far the rows were here. */
  private async write(statements: readonly Statement[]): Promise<void> {
    if (statements.length === 0) return;
    await runWithReopen(async () => {
      if (!this.run.isCurrent()) throw new StaleRunError();
      await this.database.batch(statements);
    });
  }

  private statementsOf(dataType: number, position: PullPosition): readonly Statement[] {
    const { cursor, page } = this.keysOf(dataType);
    return [
      { sql: raiseMeta, values: [cursor, `${position.cursor}`] },
      position.page
        ? { sql: writeMeta, values: [page, position.page] }
        : { sql: 'DELETE FROM sync_meta WHERE key = ?', values: [page] },
    ];
  }

  private keysOf(dataType: number) {
    const scope = `${this.run.userId}:${dataType}`;
    return { cursor: `cloud_download_cursor:${scope}`, page: `cloud_download_page:${scope}` };
  }
}

/** The next pull asks for the whole lists of these kinds, for whatever account. */
export async function forgetPositions(database: Database, dataTypes: readonly number[]): Promise<void> {
  const sql = "DELETE FROM sync_meta WHERE key GLOB 'cloud_download_*:*:' || ?";
  await runWithReopen(() => database.batch(dataTypes.map(type => ({ sql, values: [`${type}`] }))));
}

function identityOf(row: unknown): string {
  const id = isJsonObject(row) ? idOf(row) : 0;
  return id > 0 ? `${id}` : `invalid:${JSON.stringify(row)}`;
}

function idOf({ id }: JsonObject): number {
  return parseInteger(id) ?? 0;
}

function readData({ data }: JsonObject, isDeleted: boolean): unknown {
  if (isJsonObject(data)) return data;
  if (typeof data !== 'string' || data === '') return null;
  try {
    return JSON.parse(data);
  } catch (error) {
    // By its id alone it is known what was deleted.
    if (isDeleted) return null;
    throw error;
  }
}
