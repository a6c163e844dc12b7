import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { Database, DatabaseSchema, Databases, SqlRow, Statement } from '../platform/sqlite.ts';
import { RowReader } from './row_reader.ts';
import { UntoldDeletions } from './untold_deletions.ts';

/** How the items of one kind are stored. */
export interface ItemTable<Item> {
  readonly kind: SyncEntityType;
  /** Name of the table, and of the file that holds it. */
  readonly name: string;
  readonly schema: DatabaseSchema;
  readonly columns: readonly string[];
  fromRow(row: SqlRow): Item;
  toRow(item: Item): Readonly<Record<string, unknown>>;
}

/** A file with one row per item, and what reads and writes the rows. */
export abstract class ItemFile<Item extends { readonly id: string }, Table extends ItemTable<Item>> {
  readonly untold: UntoldDeletions;
  protected readonly database: Database;
  protected readonly rows: RowReader<Item>;
  private readonly writeRows: string;

  constructor(
    databases: Databases,
    protected readonly table: Table,
  ) {
    this.database = databases.openWhenUsed(`${table.name}.db`, table.schema);
    this.rows = new RowReader(databases, { ...table, place: `${table.name}.db`, key: 'id' });
    this.untold = new UntoldDeletions(this.database, { [table.kind]: table });
    this.writeRows = writeRowsOf(table);
  }

  /** Adds the items, or replaces those with the same ids. */
  protected insertionOf(items: readonly Item[]): Statement {
    const rows = items.map(item => {
      const row = this.table.toRow(item);
      return this.table.columns.map(name => row[name]);
    });
    return { sql: this.writeRows, values: [JSON.stringify(rows)] };
  }
}

/**
 * SQL that writes many rows from one JSON text: this takes half the time of a statement for each row, and less for the
 * window to send.
 */
export function writeRowsOf({ name, columns }: Pick<ItemTable<unknown>, 'name' | 'columns'>): string {
  const names = columns.map(column => `"${column}"`);
  const values = columns.map((_, place) => `value ->> ${place}`);
  const updates = names.map(column => `${column} = excluded.${column}`);
  return `INSERT INTO ${name} (${names}) SELECT ${values} FROM json_each(?) WHERE true
    ON CONFLICT (id) DO UPDATE SET ${updates}`;
}
