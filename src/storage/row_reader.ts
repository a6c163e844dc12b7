import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { Database, Databases, SqlRow, SqlValue, Statement } from '../platform/sqlite.ts';

interface ReadTable<Item> {
  readonly name: string;
  /** The file or, where it has several tables, this one: by it the user is told what is missing. */
  readonly place: string;
  /** The column that tells rows apart. */
  readonly key: string;
  /** Fails for what cannot be read without losing some of it. */
  readonly fromRow: (row: SqlRow) => Item;
}

/** Of rows that had to make room. */
const asidePrefix = 'unread:';

/** Reads the rows of a table. One that cannot be read costs only itself: it stays as it is, and the user hears of it. */
export class RowReader<Item> {
  /** By their keys. */
  private readonly unread = new Map<string, SqlRow>();

  constructor(
    private readonly databases: Pick<Databases, 'unread'>,
    private readonly table: ReadTable<Item>,
  ) {}

  get unreadKeys(): ReadonlySet<string> {
    return new Set(this.unread.keys());
  }

  /** For the little that must hold all the same. */
  get unreadRows(): readonly SqlRow[] {
    return [...this.unread.values()];
  }

  /** All of them, or those that the rest of the statement leaves. */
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
      // What the error says may quote the row.
    }
    this.unread.set(String(key), row);
    // Not a key: it may say what the user has written.
    const id = String(row.id ?? row.place ?? key);
    console.error(`[${this.table.place}] row ${id} cannot be read`);
    this.databases.unread.add(this.table.place, id);
    return null;
  }

  /** Before new rows with these keys: what could not be read is kept under another one. */
  roomFor(keys: Iterable<string>): readonly Statement[] {
    const { name, key } = this.table;
    return [...keys].flatMap(taken => {
      const row = this.unread.get(taken);
      if (!row) return [];
      return {
        // It may be done a second time, when the new row has the key.
        sql: `UPDATE ${name} SET ${key} = ? WHERE rowid = ? AND ${key} = ?`,
        values: [`${asidePrefix}${crypto.randomUUID()}:${taken}`, row.place ?? null, taken],
      };
    });
  }
}
