import type { SyncEntityType } from '../app_state/enumerations.ts';
import { inTurns } from '../base/async/in_turns.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { Database, DatabaseSchema, Databases, SqlRow, SqlValue, Statement } from '../platform/sqlite.ts';
import { rowsOf } from '../platform/sqlite_rows.ts';
import { type Days, idsOfDays, indexOfDays, valuesOfDays } from './days_in_rows.ts';
import { RowReader } from './row_reader.ts';
import { UntoldDeletions } from './untold_deletions.ts';

/** Where the records of one kind last. */
export interface ItemStorage<Item> {
  readonly untold: UntoldDeletions;
  load(): Promise<readonly Item[]>;
  /**
   * Those that may show on these days and were not given before, ahead of the rest: `load` gives the same objects again.
   * Null when these days were asked for before, or all are loaded.
   */
  loadDays(firstDay: DateTime, lastDay: DateTime): Promise<readonly Item[] | null>;
  /** All of it or nothing, the statements too. */
  write(
    items: readonly Item[],
    deletedIds: readonly string[],
    statements?: readonly Statement[],
  ): Promise<void>;
}

interface ItemTable<Item> {
  readonly kind: SyncEntityType;
  /** The file has the same name. */
  readonly name: string;
  readonly schema: DatabaseSchema;
  readonly columns: readonly string[];
  fromRow(row: SqlRow): Item;
  toRow(item: Item): Readonly<Record<string, unknown>>;
  /** The item as it should have been stored; the same one when nothing is wrong with it. */
  readonly mended: (item: Item) => Item;
}

/** What was read before all items are there. */
interface ItemsAhead<Item> {
  readonly days: Days[];
  readonly items: Map<unknown, Item>;
}

/** Few enough that the window draws and answers between them. */
const rowsPerRead = 300;
const rowsPerWrite = 300;

/** A file with a row for each item. */
export class ItemDatabase<Item extends { readonly id: string }> implements ItemStorage<Item> {
  readonly untold: UntoldDeletions;
  protected readonly database: Database;
  private readonly rows: RowReader<Item>;
  private readonly writeRows: string;
  /** Null once all are loaded. */
  private ahead: ItemsAhead<Item> | null = { days: [], items: new Map() };

  constructor(
    databases: Databases,
    private readonly table: ItemTable<Item>,
  ) {
    this.database = databases.openWhenUsed(`${table.name}.db`, table.schema);
    this.rows = new RowReader(databases, { ...table, place: `${table.name}.db`, key: 'id' });
    this.untold = new UntoldDeletions(this.database, { [table.kind]: table });
    this.writeRows = writeRowsOf(table);
  }

  async load(): Promise<readonly Item[]> {
    const items: Item[] = [];
    let rows = await this.readRows(0);
    while (rows.length > 0) {
      const next = this.readRows(Number(rows.at(-1)?.place));
      const read = rows.flatMap(row => this.ahead?.items.get(row.id) ?? this.rows.read(row) ?? []);
      items.push(...(await this.mendItems(read)));
      rows = await next;
    }
    this.ahead = null;
    // Another program may hold the file for seconds. What has been read does not wait for that.
    void this.indexDays();
    return items;
  }

  async loadDays(firstDay: DateTime, lastDay: DateTime): Promise<readonly Item[] | null> {
    const { ahead } = this;
    const isKnown = ([first, last]: Days) => !firstDay.isBefore(first) && !lastDay.isAfter(last);
    if (!ahead || ahead.days.some(isKnown)) return null;
    const before = [...ahead.days];
    ahead.days.push([firstDay, lastDay]);
    const shown = idsOfDays(this.table.name);
    const isNew = before.map(() => `AND rowid NOT IN (${shown})`);
    const values = [[firstDay, lastDay] as const, ...before].flatMap(valuesOfDays);
    const rows = await this.readRowsAtOnce(`rowid IN (${shown}) ${isNew.join(' ')}`, values);
    const items: Item[] = [];
    const read = (row: SqlRow) => {
      const item = this.rows.read(row);
      if (item) items.push(item);
    };
    // The first page waits for the first days. Those that come later must not hold it up.
    if (before.length === 0) rows.forEach(read);
    else await inTurns(rows, read);
    if (this.ahead !== ahead) return null;
    for (const item of items) ahead.items.set(item.id, item);
    return items;
  }

  async write(
    items: readonly Item[],
    deletedIds: readonly string[],
    statements: readonly Statement[] = [],
  ): Promise<void> {
    const deletion = {
      sql: `DELETE FROM ${this.table.name} WHERE id IN (SELECT value FROM json_each(?))`,
      values: [JSON.stringify(deletedIds)],
    };
    await runWithReopen(async () => {
      if (items.length <= rowsPerWrite) {
        await this.database.batch([deletion, this.insertionOf(items), ...statements]);
        return;
      }
      await this.database.transaction(async runner => {
        await runner.batch([deletion, ...statements]);
        for (let done = 0; done < items.length; done += rowsPerWrite) {
          await runner.batch([this.insertionOf(items.slice(done, done + rowsPerWrite))]);
        }
      });
    });
  }

  /** So that the first days of the next start are found without a look at all rows. */
  private async indexDays(): Promise<void> {
    const { name } = this.table;
    // It works without, only more slowly.
    await this.database.batch(indexOfDays(name)).catch(error => console.error(`[${name}.db]`, error));
  }

  private async readRows(after: number): Promise<readonly SqlRow[]> {
    const sql = `SELECT rowid AS place, * FROM ${this.table.name} WHERE rowid > ? ORDER BY rowid LIMIT ?`;
    return runWithReopen(() => this.database.query(sql, [after, rowsPerRead]));
  }

  /** In one JSON text: this takes half the time of reading value by value, and the host sends it as it is. */
  private async readRowsAtOnce(condition: string, values: readonly SqlValue[]): Promise<readonly SqlRow[]> {
    const { name, columns } = this.table;
    const names = columns.map(column => `"${column}"`);
    const sql = `SELECT CAST(json_group_array(json_array(rowid, ${names})) AS BLOB) AS text FROM ${name} WHERE ${condition}`;
    const [answer] = await runWithReopen(() => this.database.query(sql, values));
    if (!(answer?.text instanceof Uint8Array)) return [];
    const rows: SqlValue[][] = JSON.parse(new TextDecoder().decode(answer.text));
    rows.sort(([a], [b]) => Number(a) - Number(b));
    return rowsOf({ columns: ['place', ...columns], values: rows });
  }

  /** What earlier versions have stored wrongly is written as it should be. */
  private async mendItems(items: readonly Item[]): Promise<readonly Item[]> {
    const all = items.map(this.table.mended);
    const mended = all.filter((item, index) => item !== items[index]);
    if (mended.length > 0) {
      await this.write(mended, []).catch(error => console.error(`[${this.table.name}.db]`, error));
    }
    return all;
  }

  private insertionOf(items: readonly Item[]): Statement {
    const rows = items.map(item => {
      const row = this.table.toRow(item);
      return this.table.columns.map(name => row[name]);
    });
    return { sql: this.writeRows, values: [JSON.stringify(rows)] };
  }
}

/** All rows in one JSON text: this takes half the time of a statement for each, and less for the window to send. */
export function writeRowsOf({ name, columns }: Pick<ItemTable<unknown>, 'name' | 'columns'>): string {
  const names = columns.map(column => `"${column}"`);
  const values = columns.map((_, place) => `value ->> ${place}`);
  const updates = names.map(column => `${column} = excluded.${column}`);
  return `INSERT INTO ${name} (${names}) SELECT ${values} FROM json_each(?) WHERE true
    ON CONFLICT (id) DO UPDATE SET ${updates}`;
}
