import { runWithReopen } from '../../../platform/run_with_reopen.ts';
import type { Database, Databases, Statement } from '../../../platform/sqlite.ts';
import { fileSchema } from '../../../storage/table_schema.ts';

const schema = fileSchema({
  version: 1,
  tables: {
    resting_records: {
      columns: {
        account: 'TEXT NOT NULL',
        kind: 'TEXT NOT NULL',
        id: 'TEXT NOT NULL',
        record: 'TEXT',
        entry: 'TEXT',
      },
      primaryKey: 'account, kind, id',
    },
  },
});

export interface RestingRecord {
  /** The type of a record; for anything else a name that only its folder knows. */
  readonly kind: string;
  readonly id: string;
  /** Null: it was deleted. */
  readonly record: string | null;
  /** The queue entry of the record, if it waits for the cloud. */
  readonly entry: string | null;
  /** Whether the cloud has the record too: then what rests of it already is at least as new. */
  readonly isKnown?: boolean;
}

const insertion = `INTO resting_records (account, kind, id, record, entry)
  SELECT ?, value ->> 0, value ->> 1, value ->> 2, value ->> 3 FROM json_each(?)`;
/**
 * Records are stored in texts of this length: a single one with all pictures in thousands of notes would be too long.
 */
const longestText = 5_000_000;

/**
 * The file resting.db: what accounts had not sent when they left this device. No store knows of it, so nothing of it is
 * shown, found or rung until its owner is back.
 */
export class RestingRecords {
  private readonly database: Database;

  constructor(databases: Pick<Databases, 'openWhenUsed'>) {
    this.database = databases.openWhenUsed('resting.db', schema);
  }

  /** All accounts of which something rests, with the words of their record of this kind. */
  async accountsWith(kind: string): Promise<ReadonlyMap<number, readonly string[]>> {
    const sql =
      'SELECT account, max(iif(kind = ?, record, NULL)) AS words FROM resting_records GROUP BY account';
    const rows = await this.query(sql, kind);
    return new Map(
      rows.map(({ account, words }) => [Number(account), words ? String(words).split(' ') : []]),
    );
  }

  async read(account: number): Promise<readonly RestingRecord[]> {
    const rows = await this.query(
      'SELECT * FROM resting_records WHERE account = ? ORDER BY rowid',
      `${account}`,
    );
    const textOf = (value: unknown) => (value === null ? null : String(value));
    return rows.map(({ kind, id, record, entry }) => ({
      kind: String(kind),
      id: String(id),
      record: textOf(record),
      entry: textOf(entry),
    }));
  }

  /** Stores all of these records or none. */
  async put(account: number, records: readonly RestingRecord[]): Promise<void> {
    const statements = insertionsOf(account, records);
    if (statements.length > 0) await runWithReopen(() => this.database.batch(statements));
  }

  /** Stores these records in place of all that rests of the account. */
  async replaceAll(account: number, records: readonly RestingRecord[]): Promise<void> {
    const removal = { sql: 'DELETE FROM resting_records WHERE account = ?', values: [`${account}`] };
    await runWithReopen(() => this.database.batch([removal, ...insertionsOf(account, records)]));
  }

  private query(sql: string, value: string) {
    return runWithReopen(() => this.database.query(sql, [value]));
  }
}

function insertionsOf(account: number, records: readonly RestingRecord[]): readonly Statement[] {
  return [true, false].flatMap(isKnown =>
    inParts(records.filter(record => (record.isKnown ?? false) === isKnown)).map(part => ({
      sql: `${isKnown ? 'INSERT OR IGNORE' : 'REPLACE'} ${insertion}`,
      values: [`${account}`, `[${part}]`],
    })),
  );
}

function inParts(records: readonly RestingRecord[]): readonly (readonly string[])[] {
  const parts: string[][] = [];
  let room = 0;
  for (const { kind, id, record, entry } of records) {
    const text = JSON.stringify([kind, id, record, entry]);
    if (room < text.length) {
      parts.push([]);
      room = longestText;
    }
    parts.at(-1)?.push(text);
    room -= text.length;
  }
  return parts;
}
