import { SqlError } from '../../../src/platform/sqlite.ts';
import {
  type DatabasePlan,
  isPlanDamaged,
  type PlanPart,
  planInPages,
  planQuery,
  readPlan,
  sequenceTable,
} from './database_plan.ts';
import type { FileHead } from './file_head.ts';
import { SqlitePages, type StoredRow, type StoredValue } from './sqlite_pages.ts';

/** A database as mending needs it: whole numbers come as such, and damage shows as an `SqlError` that says so. */
export interface RawDatabase {
  /** Gives rows one after the other: those before the damage count. */
  rows(sql: string, values?: readonly StoredValue[]): Iterable<readonly StoredValue[]>;
  /** Gives the number of changed rows. */
  run(sql: string, values?: readonly StoredValue[]): number;
  close(): void;
}

interface DamagedFile {
  readonly source: RawDatabase;
  readonly head: FileHead;
  /** The copy of the plan that lies elsewhere. */
  readonly kept: DatabasePlan | null;
  /** The newest version of the schema that the app knows. */
  readonly newest: number;
  /** The whole file, once the source is closed. */
  readBytes(): Uint8Array;
}

/**
 * Copies all that can still be read into an empty database. Gives the number of rows, or null when the tables are not
 * known. Closes both.
 */
export function copyReadable(
  { source, head, kept, newest, readBytes }: DamagedFile,
  target: RawDatabase,
  needsTables: boolean,
): number | null {
  try {
    const own = readOwnPlan(source, head);
    const isOwn = own !== null && (kept === null || !isPlanDamaged(own, kept, newest));
    let plan = isOwn ? own : kept;
    if (!plan) {
      source.close();
      plan = planInPages(new SqlitePages(readBytes()));
    }
    if (!plan) return null;
    target.run('PRAGMA foreign_keys = OFF');
    target.run('BEGIN');
    // Indexes come before the rows, so that a row which the damage has doubled is left out.
    for (const { name, sql } of plan.parts) if (name !== sequenceTable) target.run(sql);
    const tables = plan.parts
      .filter(({ type }) => type === 'table')
      .map(entry => new TableCopy(entry, target));
    // Where SQLite knows the columns by wrong names, it may also take one for another.
    const damaged = tables.filter(table => !isOwn || !table.copyRows(source));
    // To close it brings what was still in the log to its pages.
    source.close();
    if (damaged.length > 0) copyFromPages(new SqlitePages(readBytes()), tables, damaged);
    target.run(`PRAGMA user_version = ${plan.version}`);
    const counts = tables.map(({ part, count }) => (part.name === sequenceTable ? 0 : count));
    const rows = counts.reduce((sum, count) => sum + count, 0);
    // Without any row the file may as well begin anew, with all that belongs into a new one.
    target.run(rows > 0 || needsTables ? 'COMMIT' : 'ROLLBACK');
    return rows;
  } finally {
    source.close();
    target.close();
  }
}

function readOwnPlan(source: RawDatabase, head: FileHead): DatabasePlan | null {
  try {
    const [[answer] = []] = source.rows(planQuery);
    return readPlan(answer, head);
  } catch (error) {
    if (isDamage(error)) return null;
    throw error;
  }
}

class TableCopy {
  count = 0;
  readonly columns: readonly { readonly name: string; readonly isRowId: boolean }[];
  private readonly name: string;

  constructor(
    readonly part: PlanPart,
    private readonly target: RawDatabase,
  ) {
    this.name = quote(part.name);
    const sql = "SELECT name, pk = 1 AND upper(type) = 'INTEGER' FROM pragma_table_info(?)";
    this.columns = Array.from(target.rows(sql, [part.name]), ([name, isRowId]) => ({
      name: String(name),
      isRowId: Number(isRowId) === 1,
    }));
  }

  /** Copies the rows. False when not all could be read. */
  copyRows(source: RawDatabase): boolean {
    try {
      const rows = source.rows(`SELECT rowid, * FROM ${this.name} NOT INDEXED`);
      for (const [id, ...values] of rows) this.add({ id: BigInt(Number(id)), values });
      return true;
    } catch (error) {
      if (isDamage(error)) return false;
      throw error;
    }
  }

  /** Adds a row. One that is there already stays as it is. */
  add({ id, values }: StoredRow): void {
    const columns = this.columns.slice(0, values.length);
    const names = ['rowid', ...columns.map(({ name }) => quote(name))];
    const insert = `INSERT OR IGNORE INTO ${this.name} (${names}) VALUES (${names.map(() => '?')})`;
    // In the file, a column that only names the row id is empty.
    const given = values.map((value, index) => (columns[index]?.isRowId ? id : value));
    this.count += this.target.run(insert, [id, ...given]);
  }
}

function copyFromPages(
  pages: SqlitePages,
  tables: readonly TableCopy[],
  damaged: readonly TableCopy[],
): void {
  const reached = new Set(pages.reach(1));
  for (const table of tables) {
    const own = [...pages.reach(table.part.rootpage)];
    for (const page of own) reached.add(page);
    if (!damaged.includes(table)) continue;
    for (const row of own.filter(page => pages.isLeaf(page)).flatMap(page => pages.rowsOf(page)))
      table.add(row);
  }
  // Where the way to them is lost, rows tell by their columns whose they are.
  for (const row of pages.looseLeaves(reached).flatMap(page => pages.rowsOf(page))) {
    tableOf(row, damaged)?.add(row);
  }
}

/** The table to which a row belongs. A row that is older than a column of its table has no value for it. */
function tableOf({ values }: StoredRow, tables: readonly TableCopy[]): TableCopy | undefined {
  const missing = ({ columns }: TableCopy) => columns.length - values.length;
  return tables
    .filter(table => missing(table) >= 0 && missing(table) < values.length / 2)
    .sort((a, b) => missing(a) - missing(b))[0];
}

function isDamage(error: unknown): boolean {
  return error instanceof SqlError && error.kind === 'damaged';
}

function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}
