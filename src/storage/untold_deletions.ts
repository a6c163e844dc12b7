import type { RecordChange } from '../app_state/effects.ts';
import { SyncEntityType } from '../app_state/enumerations.ts';
import { inTurns } from '../base/async/in_turns.ts';
import { isJsonObject, type JsonObject } from '../base/text/json_object.ts';
import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { SqlRunner, SqlValue, Statement } from '../platform/sqlite.ts';
import { creationOf } from './table_schema.ts';

/** How records of one kind are turned into rows, and read again. */
interface RecordForm {
  toRow(record: object): object;
  fromRow(row: JsonObject): object;
}

const table = 'untold_deletions';
/** Run before each use, since files of the same version may have been made before there was this table. */
export const untoldCreation = creationOf(table, { id: 'TEXT PRIMARY KEY', deletion: 'TEXT NOT NULL' });
const insertion = `REPLACE INTO ${table} (id, deletion) SELECT value ->> 0, value -> 1 FROM json_each(?)`;

/**
 * Keeps deleted records until the cloud and outside calendars have heard of them. They lie in the file that held the
 * records, and are written in the transaction that deletes the rows; what the app did not live to tell is told at its
 * next start. Saved records need no such place, since their rows say that they are unsent.
 */
export class UntoldDeletions {
  constructor(
    private readonly database: SqlRunner,
    private readonly forms: Partial<Record<SyncEntityType, RecordForm>>,
  ) {}

  /** Statements that note these deletions, for the transaction that deletes the rows. */
  async statementsFor(deletions: readonly RecordChange[]): Promise<readonly Statement[]> {
    const rows: string[] = [];
    await inTurns(deletions, change => {
      const { kind, id, record } = change;
      const deletion = { kind, id, record: this.formOf(kind).toRow(record) };
      rows.push(JSON.stringify([keyOf(change), deletion]));
    });
    return rows.length > 0 ? [untoldCreation, { sql: insertion, values: [`[${rows}]`] }] : [];
  }

  /** Deletions that earlier runs of the app could not tell. One that cannot be read is skipped and left in place. */
  async load(): Promise<readonly RecordChange[]> {
    // Looks for the table before creating it: creating would wait for another program that holds the file.
    const tables = await this.query('SELECT name FROM sqlite_master WHERE name = ?', [table]);
    const rows = tables.length > 0 ? await this.query(`SELECT * FROM ${table} ORDER BY rowid`) : [];
    return rows.flatMap(({ id, deletion }) => {
      try {
        return this.readDeletion(JSON.parse(String(deletion)));
      } catch {
        // The error is not logged, since it may quote the record.
        console.error(`[${table}] ${id} cannot be read`);
        return [];
      }
    });
  }

  /** Forgets deletions that have been told. */
  async remove(deletions: readonly RecordChange[]): Promise<void> {
    const sql = `DELETE FROM ${table} WHERE id IN (SELECT value FROM json_each(?))`;
    await runWithReopen(() => this.database.execute(sql, [JSON.stringify(deletions.map(keyOf))]));
  }

  private query(sql: string, values?: readonly SqlValue[]) {
    return runWithReopen(() => this.database.query(sql, values));
  }

  private readDeletion(json: unknown): RecordChange {
    const { kind: name, id, record: row } = isJsonObject(json) ? json : {};
    const kind = SyncEntityType.read(name);
    if (!kind || !isJsonObject(row)) throw new TypeError('No deletion');
    const record = this.formOf(kind).fromRow(row);
    return { kind, operation: 'delete', id: String(id), record, previous: record };
  }

  private formOf(kind: SyncEntityType): RecordForm {
    const form = this.forms[kind];
    if (!form) throw new TypeError(`No ${kind} is deleted here`);
    return form;
  }
}

function keyOf({ kind, id }: RecordChange): string {
  return `${kind} ${id}`;
}
