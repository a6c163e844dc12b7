import { cp, mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import Sqlite from 'better-sqlite3';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';

const frozenFolders = fileURLToPath(new URL('../data_folders', import.meta.url));
/** The key with which the passwords in these folders are encrypted. */
const keyOfSecrets = 'the key of frozen passwords only';

/** A device in Shanghai, in the morning of 18 June 2025, wherever the test runs. */
export async function createDeviceInShanghai(): Promise<TestDevice> {
  const timeZone = findZone('Asia/Shanghai');
  if (!timeZone) throw new Error('Shanghai has no time zone');
  const device = await createTestDevice({ now: DateTime.wall(2025, 6, 18, 9), timeZone });
  await writeFile(join(dirname(device.dataFolder), 'secrets.key'), keyOfSecrets);
  return device;
}

export function frozenNames(): Promise<readonly string[]> {
  return readdir(frozenFolders);
}

/** The file with what the app showed when the folder was frozen. */
export function shownFileOf(name: string): string {
  return join(frozenFolders, name, 'shown.txt');
}

/** A device with a copy of a frozen folder. */
export async function thaw(name: string): Promise<TestDevice> {
  const device = await createDeviceInShanghai();
  const { dataFolder } = device;
  const folder = join(frozenFolders, name);
  await cp(join(folder, 'data'), dataFolder, { recursive: true });
  for (const file of await readdir(join(folder, 'databases'))) {
    const database = new Sqlite(join(dataFolder, file.replace('.sql', '.db')));
    database.exec(await readFile(join(folder, 'databases', file), 'utf8'));
    database.close();
  }
  return device.reopen();
}

/**
 * Freezes a data folder. Fails when there is one of this name: it stays as it is. Databases become texts, which a
 * person can compare.
 */
export async function freeze(dataFolder: string, name: string): Promise<void> {
  const folder = join(frozenFolders, name);
  await mkdir(folder);
  await mkdir(join(folder, 'databases'));
  const isKept = (path: string) => !/\.(db|db-\w+|plan)$/.test(path);
  await cp(dataFolder, join(folder, 'data'), { recursive: true, filter: isKept });
  for (const [file, text] of await databaseTexts(dataFolder)) {
    await writeFile(join(folder, 'databases', `${file}.sql`), text);
  }
}

/** The statements that make each database anew, by the name of its file. */
export async function databaseTexts(dataFolder: string): Promise<ReadonlyMap<string, string>> {
  const files = (await readdir(dataFolder)).filter(file => file.endsWith('.db')).sort();
  return new Map(files.map(file => [file.replace('.db', ''), textOf(join(dataFolder, file))]));
}

function textOf(path: string): string {
  const database = new Sqlite(path, { readonly: true });
  const select = (sql: string) => database.prepare<[], string>(sql).pluck().all();
  const version = select('SELECT user_version FROM pragma_user_version');
  const plan = select(
    "SELECT sql FROM sqlite_master WHERE name NOT LIKE 'sqlite!_%' ESCAPE '!' ORDER BY rowid",
  );
  const tables = select(
    "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name = 'sqlite_sequence', rowid",
  );
  const rows = tables.flatMap(table => {
    const columns = select(`SELECT name FROM pragma_table_info('${table}')`);
    const values = columns.map(column => `quote("${column}")`).join(" || ', ' || ");
    const inserts = select(`SELECT 'INSERT INTO ${table} VALUES (' || ${values} || ')' FROM ${table}`);
    // The inserts before these have left numbers of their own.
    return table === 'sqlite_sequence' ? [`DELETE FROM ${table}`, ...inserts] : inserts;
  });
  database.close();
  return [`PRAGMA user_version = ${version}`, ...plan, ...rows, ''].join(';\n');
}
