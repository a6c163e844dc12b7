/*
 * Puts backups over database folders in many states and checks that the app then reads just what
 * the backup holds. `add` and `readTexts` write and read one letter per step, so a list such as a,
 * b tells which state a folder is in. `killedFolder` makes folders whose databases were never
 * closed. The first test tries each backup over each target, then under an app that still has the
 * file open; the second replaces the main file alone and leaves the files beside it.
 */
import { cp, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { DatabaseSchema, Databases } from '../../src/platform/sqlite.ts';
import { createTestDevice } from '../testing/test_device.ts';
import { FolderDatabases } from './folder_databases.ts';

const schema: DatabaseSchema = {
  version: 1,
  upgrade: runner => runner.execute('CREATE TABLE notes (text TEXT)').then(() => {}),
};

async function add(databases: Databases, text: string): Promise<void> {
  // Opening also creates the table where the file is new, so this works on an empty folder as
  // well.
  const database = await databases.open('notes.db', schema);
  // Enough that not all of it lies on the first page.
  for (let count = 0; count < 50; count++) {
    await database.execute('INSERT INTO notes VALUES (?)', [text.repeat(100)]);
  }
}

async function readTexts(databases: Databases): Promise<readonly unknown[]> {
  const database = await databases.open('notes.db', schema);
  // Each row holds one letter 100 times and each step adds 50 rows; the first letters without
  // repeats bring that back to one entry per step.
  const rows = await database.query('SELECT DISTINCT substr(text, 1, 1) AS text FROM notes ORDER BY 1');
  return rows.map(({ text }) => text);
}

/** A folder as a power cut leaves it: the files of an app that goes on. */
async function killedFolder(folder: string, from: string, ...texts: string[]): Promise<void> {
  // The work is done in a second folder, so `from` stays unchanged and can serve as the start of
  // other states.
  const running = `${folder}-running`;
  await cp(from, running, { recursive: true });
  const databases = new FolderDatabases(running);
  for (const text of texts) await add(databases, text);
  // The copy has to be taken before `closeAll`, since closing would tidy up what a power cut
  // leaves behind.
  await cp(running, folder, { recursive: true });
  databases.closeAll();
}

const copyOver = (from: string, to: string) => cp(from, to, { recursive: true });
/** Replaces each file, as file managers do. */
const replaceFiles = async (from: string, to: string) => {
  // The files are first copied to a folder beside the target and then renamed into place. An app
  // that has the old file open thus keeps the old one, while `copyOver` writes into the very file
  // it has open.
  await cp(from, `${to}-new`, { recursive: true });
  for (const name of await readdir(from)) await rename(join(`${to}-new`, name), join(to, name));
};

test.each([
  ['copied over', copyOver],
  ['put in their place', replaceFiles],
])('files of a backup that are %s count, whatever the app has left there', async (_, putBack) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const at = (name: string) => join(device.dataFolder, name);
  await mkdir(at('empty'));
  // The order of these steps makes the states: "earlier" is copied with a alone while the database
  // is open, "clean" with a and b after it is closed. "killed" goes on from there with c, "later"
  // with d, and "stranger" shares no start with them.
  const first = new FolderDatabases(await copyOf('empty', 'own'));
  await add(first, 'a');
  await copyOf('own', 'earlier');
  await add(first, 'b');
  first.closeAll();
  await copyOf('own', 'clean');
  await killedFolder(at('killed'), at('own'), 'c');
  await killedFolder(at('later'), at('killed'), 'd');
  await killedFolder(at('stranger'), at('empty'), 'x');

  async function copyOf(from: string, to: string): Promise<string> {
    await cp(at(from), at(to), { recursive: true });
    return at(to);
  }

  // The letters that each backup holds, and so what must be read after it is put back, whatever
  // the target held before.
  const backups = { clean: ['a', 'b'], killed: ['a', 'b', 'c'] };
  for (const [backup, texts] of Object.entries(backups)) {
    for (const target of ['empty', 'earlier', 'clean', 'killed', 'later', 'stranger']) {
      const name = `${backup} over ${target}`;
      const folder = await copyOf(target, name);
      await putBack(at(backup), folder);
      const databases = new FolderDatabases(folder);
      expect(await readTexts(databases), name).toEqual(texts);
      await add(databases, 'z');
      databases.closeAll();
      // Opening once more shows that z was stored along with the backup, and that nothing is
      // reported a second time.
      const again = new FolderDatabases(folder);
      expect(await readTexts(again), name).toEqual([...texts, 'z']);
      expect(again.repairs.value, name).toEqual([]);
      again.closeAll();
      // The clean backup brings no log of its own, so one left by the target stays beside it and
      // has to be set aside. The killed backup brings its log, which replaces the target's. The
      // targets "empty" and "clean" have none to leave.
      const isForeign = backup === 'clean' && !['empty', 'clean'].includes(target);
      const expected = isForeign
        ? [{ name: 'notes.db', savedRows: null, keptAs: 'notes.db-wal.replaced-1' }]
        : [];
      expect(databases.repairs.value, name).toEqual(expected);
    }

    for (const isChanged of [false, true]) {
      const name = `${backup} under a running app that has ${isChanged ? 'changed' : 'read'}`;
      const folder = await copyOf('own', name);
      const running = new FolderDatabases(folder);
      const open = await running.open('notes.db', schema);
      if (isChanged) await add(running, 'd');
      else await readTexts(running);
      await putBack(at(backup), folder);
      // Only the app that has changed something tries to save again. This must fail, as the row
      // would go into a file that is no longer in its place.
      if (isChanged) {
        const saving = open.execute("INSERT INTO notes VALUES ('late')");
        await expect(saving, name).rejects.toMatchObject({ kind: 'missing' });
      }
      // Closing comes after the backup was put in place, and must not write anything of the old
      // state into it.
      running.closeAll();
      const databases = new FolderDatabases(folder);
      expect(await readTexts(databases), name).toEqual(texts);
      databases.closeAll();
    }
  }
  await rm(at('empty'), { recursive: true });
});

test('a file that was copied without its log is whole as well, also over a later state of the same start', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await using device = await createTestDevice();
  const path = join(device.dataFolder, 'notes.db');
  await add(device.databases, 'a');
  await device.databases.vacuum();
  // These bytes hold a alone; b and c go into the file later, and d is added with no `vacuum`
  // after it.
  const backup = await readFile(path);
  for (const text of ['b', 'c']) {
    await add(device.databases, text);
    await device.databases.vacuum();
  }
  await add(device.databases, 'd');
  const killed = join(device.dataFolder, 'killed');
  await mkdir(killed);
  // The copy fails if one of the four is missing, so the test also relies on all of them being
  // there while the database is open.
  for (const ending of ['', '-wal', '.log', '.plan'])
    await cp(path + ending, join(killed, `notes.db${ending}`));
  // Only the main file goes back to the first state; the others still belong to the state with d.
  await writeFile(join(killed, 'notes.db'), backup);
  const databases = new FolderDatabases(killed);
  expect(await readTexts(databases)).toEqual(['a']);
  databases.closeAll();
});
