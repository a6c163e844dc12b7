import type { DateTime } from '../base/time/date_time.ts';
import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { SqlRow, SqlRunner, SqlValue, Statement } from '../platform/sqlite.ts';
import type { ItemStorage } from './item_database.ts';
import { ItemFile, type ItemTable } from './item_file.ts';

interface DatedTable<Item> extends ItemTable<Item> {
  /** Small enough for the window to draw and answer between two reads. */
  readonly rowsPerRead: number;
}

/** A file with one row per item, for kinds whose items stand on one day or on none: notes, records. */
export class DatedItemDatabase<Item extends { readonly id: string }>
  extends ItemFile<Item, DatedTable<Item>>
  implements ItemStorage<Item>
{
  /** Items that were read early because the first page shows their days. Null once all items are loaded. */
  private ahead: Map<unknown, Item> | null = new Map();
  private readonly daysAhead = new Set<string>();
  private lastId = 0;

  async load(): Promise<readonly Item[]> {
    const items: Item[] = [];
    let rows = await this.readRows(Number.MIN_SAFE_INTEGER);
    while (rows.length > 0) {
      const next = this.readRows(Number(rows.at(-1)?.id));
      items.push(...this.itemsOf(rows));
      rows = await next;
    }
    this.lastId = Math.max(this.lastId, await lastIdOf(this.database, this.table.name));
    this.ahead = null;
    return items;
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<readonly Item[] | null> {
    const { ahead } = this;
    const days = [firstDay, lastDay].flatMap(({ year, month, day }) => [year, month, day]);
    if (!ahead || this.daysAhead.has(`${days}`)) return null;
    this.daysAhead.add(`${days}`);
    const rows = await this.query(
      `SELECT * FROM ${this.table.name}
       WHERE is_deleted = 0 AND (year, month, day) >= (?, ?, ?) AND (year, month, day) <= (?, ?, ?)`,
      days,
    );
    if (this.ahead !== ahead) return null;
    const items = this.itemsOf(rows);
    for (const item of items) ahead.set(Number(item.id), item);
    return items;
  }

  /**
   * An id for a new item; call it only after `load`. No id is ever given twice, since changes that wait for the cloud
   * name their item by it.
   */
  newId(): string {
    this.lastId++;
    return String(this.lastId);
  }

  /** Removes rows, writes items and runs the statements, in this order and in one transaction. */
  async write(
    items: readonly Item[],
    removedIds: readonly string[],
    statements: readonly Statement[] = [],
  ): Promise<void> {
    await runWithReopen(() =>
      this.database.batch([
        deletionFrom(this.table.name, removedIds),
        this.insertionOf(items),
        ...statements,
      ]),
    );
  }

  protected async query(sql: string, values: readonly SqlValue[] = []): Promise<readonly SqlRow[]> {
    return runWithReopen(() => this.database.query(sql, values));
  }

  private readRows(after: number): Promise<readonly SqlRow[]> {
    const { name, rowsPerRead } = this.table;
    return this.query(`SELECT * FROM ${name} WHERE is_deleted = 0 AND id > ? ORDER BY id LIMIT ?`, [
      after,
      rowsPerRead,
    ]);
  }

  private itemsOf(rows: readonly SqlRow[]): readonly Item[] {
    return rows.flatMap(row => this.ahead?.get(row.id) ?? this.rows.read(row) ?? []);
  }
}

/** The highest id that was ever given. With a lower one, which damage may have left, new rows would replace others. */
export async function lastIdOf(database: SqlRunner, table: string): Promise<number> {
  const given = 'SELECT seq AS id FROM sqlite_sequence WHERE name = ?';
  const sql = `SELECT max(id) AS id FROM (${given} UNION ALL SELECT max(id) FROM ${table})`;
  const [last] = await runWithReopen(() => database.query(sql, [table]));
  return Number(last?.id ?? 0);
}

export function deletionFrom(table: string, ids: readonly string[]): Statement {
  return {
    sql: `DELETE FROM ${table} WHERE id IN (SELECT CAST(value AS INTEGER) FROM json_each(?))`,
    values: [JSON.stringify(ids)],
  };
}
