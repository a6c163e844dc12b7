import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { SyncQueueDatabase } from './sync_queue_database.ts';

let device: TestDevice;
let database: SyncQueueDatabase;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
  database = new SyncQueueDatabase(device.databases);
});
afterEach(() => device.dispose());

test('an older file gives what can be read of it, and keeps the rest', async () => {
  const file = new Sqlite(join(device.dataFolder, 'sync_queue.db'));
  file.exec(`
    CREATE TABLE sync_queue (id INTEGER PRIMARY KEY AUTOINCREMENT, entityId TEXT, entityType TEXT,
      operationType TEXT, payload TEXT, createdAt TEXT, retryCount INTEGER, nextRetryTime TEXT, errorMessage TEXT,
      remoteId TEXT, categoryId TEXT);
    INSERT INTO sync_queue (entityType, entityId, operationType, payload, retryCount, remoteId) VALUES
      ('todoList', 'home', 'update', '{"id":"home"}', 'x', '17'),
      ('event', 'a', 'delete', 'no JSON', '3', '0'),
      ('shift', 'b', 'update', '{}', 0, NULL),
      ('event', 'c', 'update', '{', 0, NULL),
      ('event', x'00', 'update', '{}', 0, x'00');
    PRAGMA user_version = 1`);
  const entries = await database.loadEntries();
  expect(entries).toMatchObject([
    { id: 1, entityType: 'todoList', operationType: 'update', retryCount: 0, remoteId: '17' },
    { id: 2, entityId: 'a', operationType: 'delete', retryCount: 3, remoteId: '', payload: null },
  ]);
  expect(database.unreadableEntriesMessage).toBe('3 个同步任务无法读取，原始数据已保留，请重试或联系支持');

  await database.saveEntries([], [1, 2]);
  expect(file.prepare('SELECT id FROM sync_queue').pluck().all()).toEqual([3, 4, 5]);
  expect(database.newId()).toBe(6);
  file.close();
});

test('what is not to be done again too soon is done once', async () => {
  const begin = (now: number) => database.tryAcquireLease('lease', 60, now);
  expect([await begin(1_000), await begin(60_999), await begin(61_000)]).toEqual([true, false, true]);
  await database.deleteMeta('lease');
  expect(await database.readMeta('lease')).toBeNull();
});
