import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { SyncQueueDatabase } from '../queue/sync_queue_database.ts';
import { KeptRows, keptRowOf } from './kept_rows.ts';

const todo = 2;

test('rows last until that very text is applied, and the cloud has been read as far as it ever was', async () => {
  await using device = await createTestDevice();
  const { database } = new SyncQueueDatabase(device.databases);
  let isCurrent = true;
  const rows = new KeptRows(database, { userId: 7, isCurrent: () => isCurrent });
  const wires = async () => ((await rows.read()).get(todo) ?? []).map(({ wire }) => wire);
  const [old, other, odd] = [{ id: 1, data: 'a' }, { id: '2' }, 'no row'].map(keptRowOf);
  if (!old || !other || !odd) throw new Error();

  await rows.journalPulledItems(todo, [old, other, odd], { cursor: 500, page: '500.500.2' });
  expect((await rows.readPositions()).get(todo)).toEqual({ cursor: 500, page: '500.500.2' });
  const changed = keptRowOf({ id: 1, data: 'b' });
  await rows.journalPulledItems(todo, [changed], { cursor: 400, page: '' });
  expect((await rows.readPositions()).get(todo)).toEqual({ cursor: 500, page: '' });

  await rows.forgetStagedRows(todo, [old, odd]);
  expect(await wires()).toEqual([other.wire, changed.wire]);
  await rows.forgetPushedRows(todo, ['1']);
  expect(await wires()).toEqual([other.wire]);
  expect(await new KeptRows(database, { userId: 8, isCurrent: () => true }).hasSome()).toBe(false);

  isCurrent = false;
  await expect(rows.journalPulledItems(todo, [], { cursor: 900, page: '' })).rejects.toThrow();
  expect((await rows.readPositions()).get(todo)?.cursor).toBe(500);
});
