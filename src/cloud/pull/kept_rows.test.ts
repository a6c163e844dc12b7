/*
 * Takes one database through storing, replacing, applying and forgetting rows, then through
 * another account and a run that has ended. Each step builds on what the former ones left, so
 * their order matters.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { SyncQueueDatabase } from '../queue/sync_queue_database.ts';
import { KeptRow, KeptRows } from './kept_rows.ts';

const todo = 2;
const seen = { cursor: 500, era: '7', page: '', isWhole: false, written: new Map() };

test('rows last until that very text is applied, and the cloud has been read as far as it ever was', async () => {
  await using device = await createTestDevice();
  const { database } = new SyncQueueDatabase(device.databases);
  let isCurrent = true;
  const rows = new KeptRows(database, { userId: 7, isCurrent: () => isCurrent });
  const wires = async () => ((await rows.read()).get(todo) ?? []).map(({ wire }) => wire);
  const [old, other, odd] = [{ id: 1, data: 'a' }, { id: '2' }, 'no row'].map(row => new KeptRow(row));
  if (!old || !other || !odd) throw new Error();

  await rows.store(todo, { kept: [old, other, odd], position: { ...seen, page: '500.500.2' } });
  expect((await rows.readPositions()).get(todo)).toEqual({ ...seen, page: '500.500.2' });
  const changed = new KeptRow({ id: 1, data: 'b' });
  // The same id with another text takes the place of `old`. The cursor stays 500, the larger of
  // 500 and 400, and the empty page removes the stored one.
  await rows.store(todo, { kept: [changed], position: { ...seen, cursor: 400 } });
  expect((await rows.readPositions()).get(todo)).toEqual(seen);

  // The stored row 1 now holds 'b', so `old` with its 'a' matches nothing and only `odd` goes.
  await rows.store(todo, { applied: [old, odd] });
  expect(await wires()).toEqual([other.wire, changed.wire]);
  await rows.forgetPushedRows(todo, ['1']);
  expect(await wires()).toEqual([other.wire]);
  expect(await new KeptRows(database, { userId: 8, isCurrent: () => true }).hasSome()).toBe(false);

  isCurrent = false;
  // It fails before anything is written, so the cursor is still 500, not 900.
  await expect(rows.store(todo, { position: { ...seen, cursor: 900 } })).rejects.toThrow();
  expect((await rows.readPositions()).get(todo)?.cursor).toBe(500);
});
