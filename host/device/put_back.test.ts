import { cp, mkdir, readdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { DatabaseSchema } from '../../src/platform/sqlite.ts';
import { createTestDevice } from '../testing/test_device.ts';
import { FolderDatabases } from './folder_databases.ts';

const schema: DatabaseSchema = {
  version: 1,
  upgrade: runner => runner.execute('CREATE TABLE notes (text TEXT)').then(() => {}),
};

async function add(databases: FolderDatabases, text: string): Promise<void> {
  const database = await databases.open('notes.db', schema);
  // Enough that not all of it lies on the first page.
  for (let count = 0; count < 50; count++) {
    await database.execute('INSERT INTO notes VALUES (?)', [text.repeat(100)]);
  }
}

async function readTexts(databases: FolderDatabases): Promise<readonly unknown[]> {
  const database = await databases.open('notes.db', schema);
  const rows = await database.query('SELECT DISTINCT substr(text, 1, 1) AS text FROM notes ORDER BY 1');
  return rows.map(({ text }) => text);
}

/** A folder as a power cut leaves it: the files of an app that goes on. */
async function killedFolder(folder: string, from: string, ...texts: string[]): Promise<void> {
  const running = `${folder}-running`;
  await cp(from, running, { recursive: true });
  const databases = new FolderDatabases(running);
  for (const text of texts) await add(databases, text);
  await cp(running, folder, { recursive: true });
  databases.closeAll();
}

const copyOver = (from: string, to: string) => cp(from, to, { recursive: true });
/** As file managers do. */
const replaceFiles = async (from: string, to: string) => {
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
  const first = new FolderDatabases(await copyOf('empty', 'own'));
  await add(first, 'a');
  first.closeAll();
  await cp(at('own'), at('clean'), { recursive: true });
  await killedFolder(at('killed'), at('own'), 'b');
  await killedFolder(at('later'), at('killed'), 'c');
  await killedFolder(at('stranger'), at('empty'), 'x');

  async function copyOf(from: string, to: string): Promise<string> {
    await cp(at(from), at(to), { recursive: true });
    return at(to);
  }

  const backups = { clean: ['a'], killed: ['a', 'b'] };
  for (const [backup, texts] of Object.entries(backups)) {
    for (const target of ['empty', 'clean', 'killed', 'later', 'stranger']) {
      const name = `${backup} over ${target}`;
      const folder = await copyOf(target, name);
      await putBack(at(backup), folder);
      const databases = new FolderDatabases(folder);
      expect(await readTexts(databases), name).toEqual(texts);
      await add(databases, 'z');
      databases.closeAll();
      const again = new FolderDatabases(folder);
      expect(await readTexts(again), name).toEqual([...texts, 'z']);
      expect(again.repairs.value, name).toEqual([]);
      again.closeAll();
      const isForeign = backup === 'clean' && ['killed', 'later', 'stranger'].includes(target);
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
      if (isChanged) await add(running, 'c');
      else await readTexts(running);
      await putBack(at(backup), folder);
      if (isChanged) {
        const saving = open.execute("INSERT INTO notes VALUES ('late')");
        await expect(saving, name).rejects.toMatchObject({ kind: 'missing' });
      }
      running.closeAll();
      const databases = new FolderDatabases(folder);
      expect(await readTexts(databases), name).toEqual(texts);
      databases.closeAll();
    }
  }
  await rm(at('empty'), { recursive: true });
});
