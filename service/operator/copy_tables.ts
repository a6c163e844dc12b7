import type { Sql, SqlValue } from '../storage/sql.ts';
import { tables } from '../storage/tables.ts';
import type { Snapshot } from './snapshot.ts';

type Row = Readonly<Record<string, SqlValue>>;

interface Table {
  readonly name: string;
  readonly key: readonly string[];
  readonly columns: readonly string[];
}

/** Some rows are large, so only a few are read at once. */
const rowsAtOnce = 20;

/** The tables that this version knows. Those that others refer to come first. */
const known: readonly Table[] = tables.flatMap(statement => {
  const name = /^CREATE TABLE IF NOT EXISTS (\w+)/.exec(statement)?.[1];
  const key = /PRIMARY KEY \((.+)\)/.exec(statement)?.[1] ?? /(\w+) \w+ PRIMARY KEY/.exec(statement)?.[1];
  const columns = Array.from(statement.matchAll(/(\w+) (?:TEXT|BIGINT)\b/g), ([, column = '']) => column);
  return name && key ? { name, key: key.split(', '), columns } : [];
});

/** Whether a copy has columns of which this version knows nothing. */
export async function hasMore(copy: Sql): Promise<boolean> {
  for (const { name, columns } of known) {
    const found = await copy.run<{ name: string }>('SELECT name FROM pragma_table_info(?)', name);
    if (found.some(column => !columns.includes(column.name))) return true;
  }
  return false;
}

/** Copies all that `from` holds, in place of what is there. */
export async function copyTables(from: Snapshot, to: Sql): Promise<void> {
  for (const { name } of known.toReversed()) await to.run(`DELETE FROM ${name}`);
  for (const table of known) if (from.tables.has(table.name)) await copyTable(from, to, table);
}

async function copyTable(from: Sql, to: Sql, { name, key }: Table): Promise<void> {
  const after = `WHERE (${key}) > (${key.map(() => '?')})`;
  let last: Row | undefined;
  do {
    const place = last ? key.map(column => last?.[column] ?? null) : [];
    const rows: readonly Row[] = await from.run<Row>(
      `SELECT * FROM ${name} ${last ? after : ''} ORDER BY ${key} LIMIT ${rowsAtOnce}`,
      ...place,
    );
    const columns = Object.keys(rows[0] ?? {});
    if (rows.length > 0) {
      await to.run(
        `INSERT INTO ${name} (${columns}) VALUES ${rows.map(() => `(${columns.map(() => '?')})`)}`,
        ...rows.flatMap(row => columns.map(column => row[column] ?? null)),
      );
    }
    last = rows.length === rowsAtOnce ? rows.at(-1) : undefined;
  } while (last);
}
