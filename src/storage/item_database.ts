import { inTurns } from '../base/async/in_turns.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { runWithReopen } from '../platform/run_with_reopen.ts';
import type { SqlRow, SqlValue, Statement } from '../platform/sqlite.ts';
import { rowsOf } from '../platform/sqlite_rows.ts';
import { type Days, idsOfDays, indexOfDays, valuesOfDays } from './days_in_rows.ts';
import { ItemFile, type ItemTable } from './item_file.ts';
import type { UntoldDeletions } from './untold_deletions.ts';

/** Where the items of one kind are kept on disk. */
export interface ItemStorage<Item> {
  readonly untold: UntoldDeletions;
  load(): Promise<readonly Item[]>;
  /**
   * Reads the items that may show on these days ahead of the others; `load` gives the same objects again. Null when
   * these days were asked for before, or all items are loaded.
   */
  loadDays(firstDay: DateTime, lastDay: DateTime): Promise<readonly Item[] | null>;
  /** Removes, writes and runs the statements in one transaction. */
  write(
    items: readonly Item[],
    deletedIds: readonly string[],
    statements?: readonly Statement[],
  ): Promise<void>;
}

interface MendedTable<Item> extends ItemTable<Item> {
  /**
   * Corrects an item that an earlier version has stored wrongly; gives the same object when nothing is wrong with it.
   */
  readonly mended: (item: Item) => Item;
}

/** Items that the first page needs, read before all others. */
interface ItemsAhead<Item> {
  readonly days: Days[];
  readonly items: Map<unknown, Item>;
}

/** Small enough for the window to draw and answer between two reads. */
const rowsPerRead = 300;
const rowsPerWrite = 300;

/** A file with one row per item. */
export class ItemDatabase<Item extends { readonly id: string }>
  extends ItemFile<Item, MendedTable<Item>>
  implements ItemStorage<Item>
{
  /** Null once all items are loaded. */
  private ahead: ItemsAhead<Item> | null = { days: [], items: new Map() };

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
    // Not awaited: another program may hold the file for seconds, and what was read is needed now.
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
    // The first page waits for this read alone; later ones must not hold it up.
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

  /** Creates the index by which the next start finds the first days without reading all rows. */
  private async indexDays(): Promise<void> {
    const { name } = this.table;
    // Without the index all works, only more slowly.
    await this.database.batch(indexOfDays(name)).catch(error => console.error(`[${name}.db]`, error));
  }

  private async readRows(after: number): Promise<readonly SqlRow[]> {
    const sql = `SELECT rowid AS place, * FROM ${this.table.name} WHERE rowid > ? ORDER BY rowid LIMIT ?`;
    return runWithReopen(() => this.database.query(sql, [after, rowsPerRead]));
  }

  /**
   * Reads rows as one JSON text: this takes half the time of reading value by value, and the host sends it as it is.
   */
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

  /** Writes back items that an earlier version has stored wrongly. */
  private async mendItems(items: readonly Item[]): Promise<readonly Item[]> {
    const all = items.map(this.table.mended);
    const mended = all.filter((item, index) => item !== items[index]);
    if (mended.length > 0) {
      await this.write(mended, []).catch(error => console.error(`[${this.table.name}.db]`, error));
    }
    return all;
  }
}
