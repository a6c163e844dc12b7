import type { Sql, SqlValue } from '../storage/sql.ts';
import { tables } from '../storage/tables.ts';
import type { Snapshot } from './snapshot.ts';

type Row = Readonly<Record<string, SqlValue>>;

interface Table {
  readonly name: string;
  readonly key: readonly string[];
}

/** Some rows are large. */
const rowsAtOnce = 20;

/** What others refer to comes first. */
const known: readonly Table[] = tables.flatMap(statement => {
  const name = /^CREATE TABLE IF NOT EXISTS (\w+)/.exec(statement)?.[1];
  const key = /PRIMARY KEY \((.+)\)/.exec(statement)?.[1] ?? /(\w+) \w+ PRIMARY KEY/.exec(statement)?.[1];
  return name && key ? { name, key: key.split(', ') } : [];
});

/** All that `from` holds, in place of what is there. */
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
