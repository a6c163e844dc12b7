import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, SqlValue, Statement } from '../platform/sqlite.ts';

interface ReadTable<Item> {
  readonly name: string;
  /** What the user is told is missing: the name of the file or, where it has several tables, of this one. */
  readonly place: string;
  /** The column that identifies a row. */
  readonly key: string;
  /** Throws when a part of the row cannot be read and would be lost. */
  readonly fromRow: (row: SqlRow) => Item;
}

/** Begins the keys of unread rows that had to make room for new ones. */
const asidePrefix = 'unread:';

/**
 * Reads the rows of a table. A row that cannot be read costs only itself: it stays as it is, and the user hears of it.
 */
export class RowReader<Item> {
  /** Rows that could not be read, by their keys. */
  private readonly unread = new Map<string, SqlRow>();

  constructor(
    private readonly databases: Pick<Databases, 'unread'>,
    private readonly table: ReadTable<Item>,
  ) {}

  get unreadKeys(): ReadonlySet<string> {
    return new Set(this.unread.keys());
  }

  /** The unread rows as they are, for the few fields that must count all the same. */
  get unreadRows(): readonly SqlRow[] {
    return [...this.unread.values()];
  }

  /** Reads all rows, or those that `rest` of the statement selects. */
  async load(
    database: Database,
    rest = 'ORDER BY rowid',
    values: readonly SqlValue[] = [],
  ): Promise<readonly Item[]> {
    this.unread.clear();
    const sql = `SELECT rowid AS place, * FROM ${this.table.name} ${rest}`;
    const rows = await runWithReopen(() => database.query(sql, values));
    return rows.flatMap(row => this.read(row) ?? []);
  }

  read(row: SqlRow): Item | null {
    const key = row[this.table.key];
    if (typeof key === 'string' && key.startsWith(asidePrefix)) return null;
    try {
      if (key) return this.table.fromRow(row);
    } catch {
      // The error is not logged, since it may quote the row.
    }
    this.unread.set(String(key), row);
    // The key is not logged where there is another name for the row: it may be a text of the user's.
    const id = String(row.id ?? row.place ?? key);
    console.error(`[${this.table.place}] row ${id} cannot be read`);
    this.databases.unread.add(this.table.place, id);
    return null;
  }

  /** Statements that give unread rows another key, where new rows are about to take theirs. */
  roomFor(keys: Iterable<string>): readonly Statement[] {
    const { name, key } = this.table;
    return [...keys].flatMap(taken => {
      const row = this.unread.get(taken);
      if (!row) return [];
      return {
        // Compares the key as well: the statement may run again once the new row has it.
        sql: `UPDATE ${name} SET ${key} = ? WHERE rowid = ? AND ${key} = ?`,
        values: [`${asidePrefix}${crypto.randomUUID()}:${taken}`, row.place ?? null, taken],
      };
    });
  }
}
