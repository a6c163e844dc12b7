import { readFileSync } from 'node:fs';
import { constants, copyFile, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import Sqlite from 'better-sqlite3';
import { type DatabaseRepair, SqlError } from '../../src/platform/sqlite.ts';
import { claimFile, errorCode, flushFolder } from './disk.ts';
import { SqlitePages, type StoredRow, type StoredValue } from './sqlite_pages.ts';
import { type DatabasePlan, type PlanPart, planEnding, readKeptPlan, readPlan } from './sqlite_plan.ts';

/**
 * Puts all that can still be read of a damaged file into a new one in its place, and keeps the damaged one beside it.
 * Nobody may have the file open. Where not even the tables are known, the new file is empty, or the call fails.
 */
export async function mendDatabase(path: string, needsTables: boolean): Promise<DatabaseRepair> {
  const mended = `${path}.mending`;
  await removeDatabase(mended);
  claimFile(mended);
  const savedRows = copyReadable(path, mended);
  if (savedRows === null && needsTables) {
    await removeDatabase(mended);
    throw new SqlError('damaged', 'The tables of the file cannot be read');
  }
  const keptAs = await keepBeside(path);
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

async function keepBeside(path: string): Promise<string> {
  for (let number = 1; ; number++) {
    const kept = `${path}.damaged-${number}`;
    try {
      await copyFile(path, kept, constants.COPYFILE_EXCL);
      if (await hasContent(`${path}-wal`)) await copyFile(`${path}-wal`, `${kept}-wal`);
      return kept;
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error;
    }
  }
}

function hasContent(path: string): Promise<boolean> {
  return stat(path).then(
    ({ size }) => size > 0,
    () => false,
  );
}

/** Gives the number of rows, or null when the tables are not known. */
function copyReadable(from: string, to: string): number | null {
  const source = new Sqlite(from, { timeout: 1_000 }).defaultSafeIntegers();
  const target = new Sqlite(to);
  try {
    const plan = findPlan(source, from);
    if (!plan) return null;
    target.pragma('foreign_keys = OFF');
    target.exec('BEGIN');
    // Indexes come before the rows, so that a row which the damage has doubled is left out.
    for (const { sql } of plan.parts) target.exec(sql);
    const tables = plan.parts
      .filter(({ type }) => type === 'table')
      .map(entry => new TableCopy(entry, target));
    const damaged = tables.filter(table => !table.copyRows(source));
    if (damaged.length > 0) copyFromPages(new SqlitePages(readFileSync(from)), tables, damaged);
    target.exec(`PRAGMA user_version = ${plan.version}`);
    target.exec('COMMIT');
    return tables.reduce((sum, { count }) => sum + count, 0);
  } finally {
    source.close();
    target.close();
  }
}

function findPlan(source: Sqlite.Database, path: string): DatabasePlan | null {
  try {
    return readPlan(source);
  } catch (error) {
    if (isDamage(error)) return readKeptPlan(path);
    throw error;
  }
}

class TableCopy {
  count = 0;
  readonly root: number;
  readonly columns: readonly { readonly name: string; readonly isRowId: number }[];
  private readonly name: string;

  constructor(
    { name, rootpage }: PlanPart,
    private readonly target: Sqlite.Database,
  ) {
    this.name = quote(name);
    this.root = rootpage;
    this.columns = target
      .prepare<string, { name: string; isRowId: number }>(
        "SELECT name, pk = 1 AND upper(type) = 'INTEGER' AS isRowId FROM pragma_table_info(?)",
      )
      .all(name);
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
    const own = [...pages.reach(table.root)];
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
