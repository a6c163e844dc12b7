/*
 * Checks what is left of a database after bytes of its file were overwritten between two starts.
 * One test harms different places and counts the rows that survive; the other breaks off the
 * mending and lets the next start finish it. Both close the databases before they harm the file,
 * then open it again under the same name.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DatabaseSchema } from '../../../src/platform/sqlite.ts';
import { harmDatabase } from '../../../tests/harness/browser_files.ts';
import { preparePhoneDatabases } from '../../../tests/harness/phone_databases.ts';
import { OpfsPool } from './opfs_pool.ts';

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT, place REAL)');
  },
};
const pageSize = 8192;

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
});

// Each case gives an offset, the bytes written there and how many of the 400 notes must survive at
// least. In the last one, bytes 16 and 17 of an SQLite file hold the page size, high byte first:
// 0x1000 claims 4096 instead of 8192.
test.each<[string, number, string, number]>([
  ['the head of the file', 0, 'x'.repeat(100), 400],
  ['the page with the tables', 0, 'x'.repeat(pageSize), 400],
  ['a page with rows', 3 * pageSize, 'x'.repeat(pageSize), 300],
  ['the size of the pages', 16, '\x10\x00', 400],
])(
  'on a phone, damage to %s costs only what lay there, and the user hears of it',
  async (_, place, harm, least) => {
    const open = await preparePhoneDatabases();
    const before = open('phone');
    const notes = await before.open('notes.db', schema);
    // Each text takes over 120 bytes in UTF-8, so 400 of them need more than 48,000 and spread
    // over several pages.
    const texts = Array.from({ length: 400 }, (_, number) => `${number} ${'字'.repeat(40)}`);
    await notes.batch(
      texts.map(text => ({ sql: 'INSERT INTO notes (text, place) VALUES (?, 1)', values: [text] })),
    );
    before.closeAll();
    await harmDatabase('phone', 'notes.db', place, new TextEncoder().encode(harm));

    // The second start must find a whole file and report no repair.
    for (let start = 0; start < 2; start++) {
      const databases = open('phone');
      const mended = await databases.open('notes.db', schema);
      const rows = await mended.query('SELECT text FROM notes WHERE place = 1');
      expect(rows.length).toBeGreaterThanOrEqual(least);
      // Rows may be missing, but none may come back altered.
      expect(texts).toEqual(expect.arrayContaining(rows.map(({ text }) => text)));
      expect(databases.repairs.value).toMatchObject(
        start === 0 ? [{ name: 'notes.db', savedRows: rows.length }] : [],
      );
      expect(await mended.query('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
      databases.closeAll();
    }
  },
);

test('a phone that dies while a file is mended loses no more of it', async () => {
  const open = await preparePhoneDatabases();
  const before = open('dying');
  const notes = await before.open('notes.db', schema);
  await notes.execute("INSERT INTO notes (text) VALUES ('there')");
  before.closeAll();
  await harmDatabase('dying', 'notes.db', 0, new TextEncoder().encode('x'.repeat(100)));
  // Only the first write fails, after the file is gone. By then `mend` has noted the damaged
  // bytes, from which the next start can mend.
  vi.spyOn(OpfsPool.prototype, 'write').mockImplementationOnce(async function (this: OpfsPool, name) {
    this.remove(name);
    throw new Error('The battery is empty');
  });
  const dying = open('dying');
  await expect(dying.open('notes.db', schema)).rejects.toMatchObject({ kind: 'damaged' });
  dying.closeAll();

  const databases = open('dying');
  const mended = await databases.open('notes.db', schema);
  expect(await mended.query('SELECT text FROM notes')).toEqual([{ text: 'there' }]);
  await mended.close();

  // A file that was removed does not pass for damaged.
  await databases.remove('notes.db');
  await databases.open('notes.db', schema);
  expect(databases.repairs.value).toHaveLength(1);
});
