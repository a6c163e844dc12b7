import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { runWithReopen } from '../../platform/run_with_reopen.ts';
import type { Database, Statement } from '../../platform/sqlite.ts';
import { type CloudRun, StaleRunError } from '../cloud_access.ts';
import type { PulledRow } from '../cloud_kind.ts';
import type { WireItem } from '../push/push_item.ts';
import type { Sight } from './seen_eras.ts';

/** A row of the service as it came, kept until it is applied. Of thousands, each is written and read in its turn. */
export class KeptRow {
  constructor(
    private readonly content: unknown,
    private text = '',
    /** There is one row of each id. */
    readonly identity = identityOf(content),
  ) {}

  /** A row as it was stored. A damaged one stays where it is until a newer one comes. */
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

  /** Whether the row has an id, however damaged it is otherwise. */
  get hasId(): boolean {
    return Number(this.identity) > 0;
  }

  get isWhole(): boolean {
    try {
      return this.read() !== null;
    } catch {
      return false;
    }
  }

  /** In seconds. 0: not told. */
  get updateTime(): number {
    return isJsonObject(this.content) ? (parseInteger(this.content.update_time) ?? 0) : 0;
  }

  /** The row as it would be sent. Null when it is not whole. */
  toItem(): WireItem | null {
    try {
      const { id, clientId, userData, data, isDeleted } = this.read();
      const text = isJsonObject(this.content) && textForm(this.content.data);
      return {
        id: Number(id),
        client_id: clientId,
        is_delete: isDeleted ? 1 : 0,
        data: text || (data ? JSON.stringify(data) : ''),
        user_data: userData,
      };
    } catch {
      return null;
    }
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
      updateTime: this.updateTime,
    };
  }
}

/** How far the rows of one kind are here, applied or kept. */
export interface PullPosition extends Sight {
  /** Of a list that has come in part: the service's name for the rest. Else empty. */
  readonly page: string;
  /** The list is wanted from its beginning: of what has come before, something is missing here. */
  readonly isWhole: boolean;
  /** By their ids, how new those rows are that this device has written beyond the cursor: others may have, too. */
  readonly written: ReadonlyMap<string, number>;
}

export const nothingSeen: PullPosition = {
  cursor: 0,
  era: '',
  page: '',
  isWhole: false,
  written: new Map(),
};

/** The newest that this device knows of at the service. */
export function latestSeen({ cursor, written }: PullPosition): number {
  return Math.max(cursor, ...written.values());
}

/** All of it is stored, or nothing. */
interface RowChanges {
  readonly kept?: readonly KeptRow[];
  readonly applied?: readonly KeptRow[];
  /** Without `page`, a list that has come in part is still to be ended. */
  readonly position?: Sight | Omit<PullPosition, 'written'> | undefined;
  readonly written?: ReadonlyMap<string, number>;
}

const keep = 'REPLACE INTO cloud_pull_recovery (account_id, data_type, identity, wire) VALUES (?, ?, ?, ?)';
const deviceKey = 'cloud_device';
const writeMeta = 'REPLACE INTO sync_meta (key, value) VALUES (?, ?)';
const forgetWritten = 'DELETE FROM sync_meta WHERE key GLOB ? AND CAST(value AS INTEGER) <= ?';
const removeMeta = 'DELETE FROM sync_meta WHERE key = ?';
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

  /** All kept rows by the number of their kind, oldest first. */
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

  /** The device that has fetched all of this last. Null: none has told. */
  async readDevice(): Promise<string | null> {
    const [row] = await runWithReopen(() =>
      this.database.query('SELECT value FROM sync_meta WHERE key = ?', [deviceKey]),
    );
    return textForm(row?.value);
  }

  async storeDevice(id: string): Promise<void> {
    await this.write([{ sql: writeMeta, values: [deviceKey, id] }]);
  }

  async hasSome(): Promise<boolean> {
    const rows = await runWithReopen(() =>
      this.database.query('SELECT 1 FROM cloud_pull_recovery WHERE account_id = ? LIMIT 1', [
        `${this.run.userId}`,
      ]),
    );
    return rows.length > 0;
  }

  /** How far each kind is here, by its number. */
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
        const keys = this.keysOf(type);
        const own = rows.flatMap(({ key, value }) => {
          const id = String(key).startsWith(keys.written) ? String(key).slice(keys.written.length) : null;
          return id === null ? [] : [[id, parseInteger(value) ?? 0] as const];
        });
        const position = {
          cursor: parseInteger(values.get(keys.cursor)) ?? 0,
          era: textForm(values.get(keys.era)) ?? '',
          page: textForm(values.get(keys.page)) ?? '',
          isWhole: values.has(keys.whole),
          written: new Map(own),
        };
        return [type, position];
      }),
    );
  }

  /** Rows that were replaced meanwhile are not forgotten. The cursor never goes back. */
  async store(
    dataType: number,
    { kept = [], applied = [], position, written = new Map() }: RowChanges,
  ): Promise<void> {
    const account = `${this.run.userId}`;
    // Each text is a value of its own: inside another text it would grow with every quote.
    const statementsFor = (sql: string, rows: readonly KeptRow[]) =>
      rows.map(({ identity, wire }) => ({ sql, values: [account, dataType, identity, wire] }));
    await this.write([
      ...statementsFor(forget, applied),
      ...statementsFor(keep, kept),
      ...(position ? this.statementsOf(dataType, position) : []),
      ...Array.from(written, ([id, clock]) => ({
        sql: writeMeta,
        values: [this.keysOf(dataType).written + id, `${clock}`],
      })),
    ]);
  }

  /** Forgets rows of which the service has newer versions now, those of this device. */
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

  private statementsOf(
    dataType: number,
    position: Sight | Omit<PullPosition, 'written'>,
  ): readonly Statement[] {
    const { cursor, era, page, whole, written } = this.keysOf(dataType);
    const statements = [
      { sql: raiseMeta, values: [cursor, `${position.cursor}`] },
      { sql: writeMeta, values: [era, position.era] },
      { sql: forgetWritten, values: [`${written}*`, position.cursor] },
    ];
    if (!('page' in position)) return statements;
    const optional = { [page]: position.page, [whole]: position.isWhole ? '1' : '' };
    return [
      ...statements,
      ...Object.entries(optional).map(([key, value]) =>
        value ? { sql: writeMeta, values: [key, value] } : { sql: removeMeta, values: [key] },
      ),
    ];
  }

  private keysOf(dataType: number) {
    const scope = `${this.run.userId}:${dataType}`;
    const keyOf = (name: string) => `cloud_download_${name}:${scope}`;
    return {
      cursor: keyOf('cursor'),
      era: keyOf('era'),
      page: keyOf('page'),
      whole: keyOf('whole'),
      written: `${keyOf('written')}:`,
    };
  }
}

/** The next pull asks for the whole lists of these kinds, for whatever account. What was seen of them is still known. */
export async function askForWholeLists(database: Database, dataTypes: readonly number[]): Promise<void> {
  const ofKind = (name: string) => `key GLOB 'cloud_download_${name}:*:' || ?`;
  const statements = dataTypes.flatMap(type => [
    { sql: `DELETE FROM sync_meta WHERE ${ofKind('page')}`, values: [`${type}`] },
    {
      sql: `REPLACE INTO sync_meta (key, value)
        SELECT replace(key, '_cursor:', '_whole:'), '1' FROM sync_meta WHERE ${ofKind('cursor')}`,
      values: [`${type}`],
    },
  ]);
  await runWithReopen(() => database.batch(statements));
}

/**
 * Moves what was fetched to the new id of an account. The service knows nothing of what this device has seen, and is
 * told so.
 */
export async function moveRows(database: Database, formerId: number, userId: number): Promise<void> {
  const isCurrent = () => true;
  const seen = await new KeptRows(database, { userId: formerId, isCurrent }).readPositions();
  const rows = new KeptRows(database, { userId, isCurrent });
  for (const type of Object.values(syncDataTypeCodes)) {
    const { cursor, era } = seen.get(type) ?? nothingSeen;
    await rows.store(type, { position: { ...nothingSeen, cursor: cursor || 1, era: era || '1' } });
  }
  const sql = 'UPDATE OR REPLACE cloud_pull_recovery SET account_id = ? WHERE account_id = ?';
  await runWithReopen(() => database.execute(sql, [`${userId}`, `${formerId}`]));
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
    // For a deletion the id is enough.
    if (isDeleted) return null;
    throw error;
  }
}
