import type { DatabaseSchema, SqlRunner, Statement } from '../platform/sqlite.ts';

/** The columns of a table with their types. */
export type Columns = Readonly<Record<string, string>>;

interface Table {
  readonly columns: Columns;
  /** Needed where it takes several columns to identify a row. */
  readonly primaryKey?: string;
  /** The columns of each index, by the name of the index. */
  readonly indexes?: Readonly<Record<string, string>>;
}

type Work = (runner: SqlRunner) => Promise<unknown>;

interface FileSchema {
  readonly version: number;
  /** The tables of this version. Columns and tables that an older file lacks are added whenever the version rises. */
  readonly tables: Readonly<Record<string, Table>>;
  /** Fills a new file with what it begins with. */
  readonly fill?: Work;
  /** Changes the data of older files, by the version that needs the change. */
  readonly steps?: Readonly<Record<number, Work>>;
}

export function fileSchema({ version, tables, fill, steps = {} }: FileSchema): DatabaseSchema {
  return {
    version,
    async upgrade(runner, from) {
      if (await completeTables(runner, tables)) {
        await fill?.(runner);
        return;
      }
      // Only damage leaves tables without a version; they are taken to be up to date.
      const present = from || Number.POSITIVE_INFINITY;
      for (const [since, step] of Object.entries(steps)) if (present < Number(since)) await step(runner);
    },
  };
}

/** The statement that creates a table, for one that files of the same version may lack. */
export function creationOf(name: string, columns: Columns, primaryKey?: string): Statement {
  const definitions = Object.entries(columns).map(([column, type]) => `"${column}" ${type}`);
  if (primaryKey) definitions.push(`PRIMARY KEY (${primaryKey})`);
  return { sql: `CREATE TABLE IF NOT EXISTS ${name} (${definitions.join(', ')})` };
}

/** Adds missing tables and columns. Tells whether the file had none of the tables. */
async function completeTables(runner: SqlRunner, tables: FileSchema['tables']): Promise<boolean> {
  const names = Object.keys(tables);
  const present = await runner.batch(names.map(name => ({ sql: `PRAGMA table_info(${name})` })));
  await runner.batch(
    Object.entries(tables).flatMap(([name, table], at) => [
      ...completionOf(name, table, present[at]?.rows.map(column => String(column.name)) ?? []),
      ...Object.entries(table.indexes ?? {}).map(([index, on]) => ({
        sql: `CREATE INDEX IF NOT EXISTS ${index} ON ${name} (${on})`,
      })),
    ]),
  );
  return present.every(({ rows }) => rows.length === 0);
}

function completionOf(
  name: string,
  { columns, primaryKey }: Table,
  present: readonly string[],
): readonly Statement[] {
  if (present.length === 0) return [creationOf(name, columns, primaryKey)];
  // SQLite takes "cloudId" and "cloudid" for one column.
  const known = new Set(present.map(column => column.toLowerCase()));
  return Object.entries(columns)
    .filter(([column]) => !known.has(column.toLowerCase()))
    .map(([column, type]) => ({ sql: `ALTER TABLE ${name} ADD COLUMN "${column}" ${type}` }));
}
