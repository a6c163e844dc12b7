import { readFileSync } from 'node:fs';
import { copyFile, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import Sqlite from 'better-sqlite3';
import { type DatabaseRepair, SqlError } from '../../src/platform/sqlite.ts';
import { claimFile, flushFolder, keepDamaged } from './disk.ts';
import { SqliteHead } from './sqlite_head.ts';
import { SqlitePages, type StoredRow, type StoredValue } from './sqlite_pages.ts';
import {
  type DatabasePlan,
  isPlanDamaged,
  type PlanPart,
  planEnding,
  planQuery,
  readKeptPlan,
  readPlan,
  sequenceTable,
} from './sqlite_plan.ts';

/**
 * Puts all that can still be read of a damaged file into a new one in its place, and keeps the damaged one beside it.
 * Nobody may have the file open. Where not even the tables are known, the new file is empty, or the call fails.
 * `newest` is the version that the app knows.
 */
export async function mendDatabase(
  path: string,
  newest: number,
  needsTables: boolean,
): Promise<DatabaseRepair> {
  const mended = `${path}.mending`;
  const keptAs = await keepDamaged(path);
  let savedRows: number | null;
  try {
    if (await hasContent(`${path}-wal`)) await copyFile(`${path}-wal`, `${keptAs}-wal`);
    const kept = readKeptPlan(path);
    if (kept?.layout) new SqliteHead(path).restore(kept.layout);
    await removeDatabase(mended);
    claimFile(mended);
    savedRows = copyReadable(path, mended, newest, needsTables);
    if (savedRows === null && needsTables) {
      throw new SqlError('damaged', 'The tables of the file cannot be read');
    }
  } catch (error) {
    // Each start tries it again, and would leave another copy.
    for (const copy of [mended, keptAs]) await removeDatabase(copy);
    throw error;
  }
  // SQLite would take what is left of the old log for the new file's own.
  for (const ending of ['-wal', '-shm']) await rm(path + ending, { force: true });
  await rename(mended, path);
  await flushFolder(dirname(path));
  return { name: basename(path), savedRows: savedRows ?? 0, keptAs: basename(keptAs) };
}

export async function removeDatabase(path: string): Promise<void> {
  // The file first: SQLite ignores what belongs to a file that is gone.
  for (const ending of ['', '-wal', '-shm', '-journal', planEnding]) await rm(path + ending, { force: true });
}

function hasContent(path: string): Promise<boolean> {
  return stat(path).then(
    ({ size }) => size > 0,
    () => false,
  );
}

/** Gives the number of rows, or null when the tables are not known. */
function copyReadable(from: string, to: string, newest: number, needsTables: boolean): number | null {
  const head = new SqliteHead(from);
  const source = new Sqlite(from, { timeout: 1_000 }).defaultSafeIntegers();
  const target = new Sqlite(to);
  try {
    const kept = readKeptPlan(from);
    const own = readOwnPlan(source, head);
    const isOwn = own !== null && (kept === null || !isPlanDamaged(own, kept, newest));
    const plan = isOwn ? own : kept;
    if (!plan) return null;
    target.pragma('foreign_keys = OFF');
    target.exec('BEGIN');
    // Indexes come before the rows, so that a row which the damage has doubled is left out.
    for (const { name, sql } of plan.parts) if (name !== sequenceTable) target.exec(sql);
    const tables = plan.parts
      .filter(({ type }) => type === 'table')
      .map(entry => new TableCopy(entry, target));
    // Where SQLite knows the columns by wrong names, it may also take one for another.
    const damaged = tables.filter(table => !isOwn || !table.copyRows(source));
    // With that, what was still in the log comes to its pages.
    source.close();
    if (damaged.length > 0) copyFromPages(new SqlitePages(readFileSync(from)), tables, damaged);
    target.exec(`PRAGMA user_version = ${plan.version}`);
    const counts = tables.map(({ part, count }) => (part.name === sequenceTable ? 0 : count));
    const rows = counts.reduce((sum, count) => sum + count, 0);
    // Without any row it may as well begin anew, with all that belongs into a new file.
    target.exec(rows > 0 || needsTables ? 'COMMIT' : 'ROLLBACK');
    return rows;
  } finally {
    source.close();
    target.close();
  }
}

function readOwnPlan(source: Sqlite.Database, head: SqliteHead): DatabasePlan | null {
  try {
    return readPlan(source.prepare(planQuery).pluck().get(), head);
  } catch (error) {
    if (isDamage(error)) return null;
    throw error;
  }
}

class TableCopy {
  count = 0;
  readonly columns: readonly { readonly name: string; readonly isRowId: number }[];
  private readonly name: string;

  constructor(
    readonly part: PlanPart,
    private readonly target: Sqlite.Database,
  ) {
    this.name = quote(part.name);
    this.columns = target
      .prepare<string, { name: string; isRowId: number }>(
        "SELECT name, pk = 1 AND upper(type) = 'INTEGER' AS isRowId FROM pragma_table_info(?)",
      )
      .all(part.name);
  }

  /** False when not all could be read. */
  copyRows(source: Sqlite.Database): boolean {
    try {
      const rows = source.prepare<[], [bigint, ...StoredValue[]]>(
        `SELECT rowid, * FROM ${this.name} NOT INDEXED`,
      );
      for (const [id, ...values] of rows.raw().iterate()) this.add({ id, values });
      return true;
    } catch (error) {
      if (isDamage(error)) return false;
      throw error;
    }
  }

  /** A row that is there already stays as it is. */
  add({ id, values }: StoredRow): void {
    const columns = this.columns.slice(0, values.length);
    const names = ['rowid', ...columns.map(({ name }) => quote(name))];
    const insert = `INSERT OR IGNORE INTO ${this.name} (${names}) VALUES (${names.map(() => '?')})`;
    // In the file, a column that only names the row id is empty.
    const given = values.map((value, index) => (columns[index]?.isRowId ? id : value));
    this.count += this.target.prepare(insert).run([id, ...given]).changes;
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

/** A row that is older than a column of its table has no value for it. */
function tableOf({ values }: StoredRow, tables: readonly TableCopy[]): TableCopy | undefined {
  const missing = ({ columns }: TableCopy) => columns.length - values.length;
  return tables
    .filter(table => missing(table) >= 0 && missing(table) < values.length / 2)
    .sort((a, b) => missing(a) - missing(b))[0];
}

function isDamage(error: unknown): boolean {
  return error instanceof Sqlite.SqliteError && /^SQLITE_(CORRUPT|NOTADB)/.test(error.code);
}

function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}
