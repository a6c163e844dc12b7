import { spawnSync } from 'node:child_process';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test, vi } from 'vitest';
import { runWithReopen } from '../../src/platform/run_with_reopen.ts';
import type { DatabaseSchema, SqlRunner } from '../../src/platform/sqlite.ts';
import { createTestDevice } from '../testing/test_device.ts';
import { FolderDatabases } from './folder_databases.ts';

const schema: DatabaseSchema = {
  version: 2,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT UNIQUE, place REAL)');
  },
};
const insert = 'INSERT INTO notes (text, place) VALUES (?, ?)';
const allTexts = 'SELECT text FROM notes ORDER BY id';

test('values come back as they went in, also into columns added later', async () => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  await database.execute(insert, ['便签 🙂', 1.5]);
  await database.execute(insert, [5, null]);
  expect(await database.query('SELECT * FROM notes')).toEqual([
    { id: 1, text: '便签 🙂', place: 1.5 },
    { id: 2, text: '5', place: null },
  ]);
  await database.execute('ALTER TABLE notes ADD COLUMN color TEXT');
  expect(await database.query('SELECT * FROM notes WHERE id = 1')).toEqual([
    { id: 1, text: '便签 🙂', place: 1.5, color: null },
  ]);
});

test('a batch is stored whole, with its counts, or not at all', async () => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  const results = await database.batch([
    { sql: insert, values: ['a', 1] },
    { sql: insert, values: ['b', 2] },
    { sql: 'INSERT OR IGNORE INTO notes (text) VALUES (?)', values: ['a'] },
    { sql: 'UPDATE notes SET place = 0 RETURNING text' },
    { sql: allTexts },
  ]);
  expect(results.map(({ changedRows }) => changedRows)).toEqual([1, 1, 0, 2, 0]);
  expect(results.map(({ newRowId }) => newRowId).slice(0, 3)).toEqual([1, 2, 0]);
  expect(results[3]?.rows).toEqual([{ text: 'a' }, { text: 'b' }]);

  const failing = [
    { sql: insert, values: ['c', 3] },
    { sql: insert, values: ['a', 3] },
  ];
  await expect(database.batch(failing)).rejects.toMatchObject({ kind: 'constraint' });
  await database.transaction(async runner => {
    await runner.execute(insert, ['d', 4]);
    await expect(runner.batch(failing)).rejects.toMatchObject({ kind: 'constraint' });
  });
  expect(await database.query(allTexts)).toEqual([{ text: 'a' }, { text: 'b' }, { text: 'd' }]);
});

test('in a folder that nobody may write into any more a change fails, and the process goes on', async context => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  await database.execute(insert, ['a', 1]);
  const shared = join(device.dataFolder, 'notes.db-shm');
  // Only root may freeze a file, and not on every file system.
  if (spawnSync('chattr', ['+i', shared]).status !== 0) context.skip();
  try {
    await expect(database.execute(insert, ['b', 2])).rejects.toMatchObject({ kind: 'readonly' });
  } finally {
    spawnSync('chattr', ['-i', shared]);
  }
  await database.execute(insert, ['c', 3]);
  expect(await database.query(allTexts)).toEqual([{ text: 'a' }, { text: 'c' }]);
});

test('others wait for a transaction, also those who opened the file for themselves', async () => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  const other = await device.databases.open('notes.db', schema);
  let escaped: SqlRunner | undefined;
  const steps: string[] = [];

  const failed = database.transaction(async runner => {
    escaped = runner;
    await runner.execute(insert, ['taken back', 1]);
    await new Promise(resolve => setTimeout(resolve, 5));
    steps.push('transaction');
    throw new Error('changed my mind');
  });
  const read = other.query(allTexts).finally(() => steps.push('read'));

  await expect(failed).rejects.toThrow('changed my mind');
  expect(await read).toEqual([]);
  expect(steps).toEqual(['transaction', 'read']);
  await expect(escaped?.execute(insert, ['too late', 1])).rejects.toMatchObject({ kind: 'closed' });

  await database.close();
  await expect(database.query(allTexts)).rejects.toMatchObject({ kind: 'closed' });
  expect(await other.query(allTexts)).toEqual([]);
});

test('when SQLite ends a transaction by itself, nothing of it is stored', async () => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  await database.execute(insert, ['a', 1]);
  const transaction = database.transaction(async runner => {
    await runner.execute(insert, ['before', 1]);
    await runner.execute("INSERT OR ROLLBACK INTO notes (text) VALUES ('a')").catch(() => {});
    await runner.execute(insert, ['after', 1]).catch(() => {});
  });
  await expect(transaction).rejects.toMatchObject({ name: 'SqlError' });
  expect(await database.query(allTexts)).toEqual([{ text: 'a' }]);
});

test('an upgrade is stored with its version or not at all; a newer file stays untouched', async () => {
  await using device = await createTestDevice();
  const { databases } = device;
  const brokenUpgrade = databases.open('notes.db', {
    version: 3,
    upgrade: async (runner, from) => {
      await schema.upgrade(runner, from);
      throw new Error('no power');
    },
  });
  await expect(brokenUpgrade).rejects.toThrow('no power');
  await (await databases.open('notes.db', schema)).close();

  const path = join(device.dataFolder, 'notes.db');
  // A later version of the app has raised the number, and was ended before it kept the plan.
  const later = new Sqlite(path);
  later.pragma('user_version = 3');
  later.close();
  const before = await readFile(path);
  await expect(databases.open('notes.db', schema)).rejects.toMatchObject({ kind: 'newer' });
  expect(await readFile(path)).toEqual(before);

  const from: number[] = [];
  const upgrade = async (_: SqlRunner, version: number) => void from.push(version);
  await databases.open('notes.db', { version: 4, upgrade });
  expect(from).toEqual([3]);
});

test('one damaged page takes nothing but its own rows, and the damaged file is kept', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'notes.db');
  const database = await device.databases.open('notes.db', schema);
  await database.execute('CREATE TABLE places (name TEXT)');
  await database.execute("INSERT INTO places VALUES ('home')");
  const numbers = Array.from({ length: 60 }, (_, index) => index);
  // The last note goes on in pages of its own.
  const notes = numbers.map(number => [`${number} ${'字'.repeat(number === 59 ? 3_000 : 100)}`, number]);
  await database.batch(notes.map(values => ({ sql: insert, values })));
  // Older rows have no value for this column.
  await database.execute('ALTER TABLE notes ADD COLUMN color TEXT');
  await database.close();
  await (await device.databases.open('notes.db', schema)).close();
  const whole = await readFile(path);

  for (let start = 0; start < whole.length; start += 4_096) {
    await writeFile(path, Buffer.from(whole).fill('x', start, start + 4_096));
    const { databases } = await device.reopen();
    const upgrade = async (runner: SqlRunner) => void (await runner.query('SELECT MAX(place) FROM notes'));
    const mended = await databases.open('notes.db', { version: 3, upgrade });
    const readAll = () => mended.transaction(runner => runner.query('SELECT text, place FROM notes'));
    const rows = await runWithReopen(readAll);
    const texts = new Set(rows.map(({ text }) => text));
    const saved = notes.filter(([text]) => texts.has(text ?? null));
    expect(saved.length, `page at ${start}`).toBeGreaterThan(notes.length - 15);
    await mended.execute(insert, ['new', 1]);
    const [check] = await mended.query('PRAGMA integrity_check');
    await mended.close();

    const [repair] = databases.repairs.value;
    // An index may be damaged only in a part that nobody has needed yet.
    if (!repair) continue;
    expect(check).toEqual({ integrity_check: 'ok' });
    expect(repair.savedRows).toBeGreaterThanOrEqual(rows.length);
    const kept = await readFile(join(device.dataFolder, repair.keptAs), 'latin1');
    expect(kept.slice(start, start + 4_096)).toBe('x'.repeat(4_096));
  }
  expect(log).toHaveBeenCalled();
});

const misspell = (right: string | RegExp, wrong: string) => (file: Buffer) =>
  Buffer.from(file.toString('latin1').replace(right, wrong), 'latin1');
const setByte = (place: number, value: number) => (file: Buffer) =>
  Buffer.from(file).fill(value, place, place + 1);

test.each<[string, number, (file: Buffer) => Buffer]>([
  ['a letter in the name of a column', 3, misspell('place REAL', 'plane REAL')],
  ['a letter in the name of a table', 3, misspell('TABLE places', 'TABLE planes')],
  ['a letter in an index', 3, misspell('(name, size)', '(name, sixe)')],
  ['the page on which a table begins', 3, misspell(/places.CREATE TABLE/s, 'places\x02CREATE TABLE')],
  ['the size of the pages', 3, setByte(16, 0x20)],
  ['the room left free on each page', 3, setByte(20, 12)],
  ['the format of the file', 3, setByte(18, 3)],
  ['the version', 3, setByte(61, 1)],
  ['all that was in the file', 0, () => Buffer.alloc(0)],
])('damage to %s costs no row that is still there, and the user hears of it', async (_, savedRows, harm) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'notes.db');
  const database = await device.databases.open('notes.db', schema);
  const long = '字'.repeat(3_000);
  for (const text of ['short', long]) await database.execute(insert, [text, 1]);
  // Made after the file was opened, as stores do.
  await database.execute('CREATE TABLE places (name TEXT, size REAL)');
  await database.execute('CREATE INDEX by_name ON places (name, size)');
  await database.execute("INSERT INTO places VALUES ('home', 1)");
  await database.close();
  const harmed = harm(await readFile(path));
  await writeFile(path, harmed);

  const { databases } = await device.reopen();
  const mended = await databases.open('notes.db', schema);
  await mended.execute(insert, ['new', 1]);
  const texts = (await mended.query('SELECT text FROM notes WHERE place = 1 ORDER BY id')).map(
    row => row.text,
  );
  expect(texts).toEqual(savedRows > 0 ? ['short', long, 'new'] : ['new']);
  if (savedRows > 0) expect(await mended.query('SELECT * FROM places')).toEqual([{ name: 'home', size: 1 }]);
  expect(databases.repairs.value).toEqual([{ name: 'notes.db', savedRows, keptAs: 'notes.db.damaged-1' }]);
  expect(await readFile(`${path}.damaged-1`)).toEqual(harmed);
});

test('a file that the app has changed or somebody has replaced passes for whole, also beside a damaged plan', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'notes.db');
  const first = await device.databases.open('notes.db', schema);
  await first.execute(insert, ['a', 1]);
  for (const name of ['one', 'other']) await first.execute(`CREATE VIEW ${name} AS SELECT 1`);
  await first.close();
  const backup = await readFile(path);

  const upgrade = async (runner: SqlRunner) =>
    void (await runner.execute('ALTER TABLE notes RENAME place TO plane'));
  const steps: Record<string, () => Promise<void>> = {
    'a new version': async () => {},
    'a damaged plan': async () =>
      writeFile(`${path}.plan`, misspell('plane', 'place')(await readFile(`${path}.plan`))),
    'an old copy': () => writeFile(path, backup),
  };
  for (const [name, step] of Object.entries(steps)) {
    await step();
    const { databases } = await device.reopen();
    const database = await databases.open('notes.db', { version: 3, upgrade });
    expect(await database.query('SELECT text, plane FROM notes'), name).toEqual([{ text: 'a', plane: 1 }]);
    await database.execute('VACUUM');
    await database.close();
    expect(databases.repairs.value, name).toEqual([]);
  }
});

test('a save waits for a program that has locked the file, and nothing else waits with it', async () => {
  await using device = await createTestDevice();
  const databases = new FolderDatabases(device.dataFolder, { patience: 200 });
  const database = await databases.open('notes.db', schema);
  const other = new Sqlite(join(device.dataFolder, 'notes.db'));
  other.exec('BEGIN IMMEDIATE');
  const saving = database.execute(insert, ['patient', 1]);
  await device.preferences.write({ theme: 'dark' });
  other.exec('COMMIT');
  expect((await saving).changedRows).toBe(1);

  other.exec('BEGIN IMMEDIATE');
  const work = vi.fn(async () => {});
  await expect(database.transaction(work)).rejects.toMatchObject({ kind: 'busy' });
  expect(work).not.toHaveBeenCalled();
  other.close();
  databases.closeAll();
});

test('no statement reaches another file or ends a transaction of the host', async () => {
  await using device = await createTestDevice();
  const database = await device.databases.open('notes.db', schema);
  const other = join(device.dataFolder, 'other');
  for (const sql of [
    `ATTACH '${other}' AS other`,
    `/* */ ATTACH '${other}' AS other`,
    `SELECT 1; ATTACH '${other}' AS other`,
    `VACUUM INTO '${other}'`,
    `VACUUM main INTO '${other}'`,
    `SELECT load_extension('${other}')`,
    `PRAGMA temp_store_directory = '${device.dataFolder}'`,
    'PRAGMA journal_mode = DELETE',
    'PRAGMA writable_schema = ON',
    'COMMIT',
  ]) {
    await expect(database.execute(sql), sql).rejects.toMatchObject({ name: 'SqlError' });
    await expect(database.batch([{ sql }]), sql).rejects.toMatchObject({ name: 'SqlError' });
  }
  expect(await readdir(device.dataFolder)).not.toContain('other');
  await database.execute('VACUUM');
});

test('only plain names reach the disk', async () => {
  await using device = await createTestDevice();
  const { databases } = device;
  for (const name of [
    '../notes.db',
    '/tmp/notes.db',
    'a/b.db',
    'preferences.json',
    '.db',
    'notes.db\0',
    '',
  ]) {
    await expect(databases.open(name, schema), name).rejects.toThrow('plain name');
    await expect(databases.remove(name), name).rejects.toThrow('plain name');
  }
  const database = await databases.open('notes.db', schema);
  await expect(databases.remove('notes.db')).rejects.toThrow('open');
  await database.close();
  await databases.remove('notes.db');
  expect(await databases.exists('notes.db')).toBe(false);
});
