import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import { TodoDatabase } from './todo_database.ts';

let device: TestDevice;

beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

const firstColumns = `id TEXT PRIMARY KEY, categoryId TEXT, remoteId TEXT, title TEXT, description TEXT, location TEXT,
  start TEXT, startTimezone TEXT, "end" TEXT, endTimezone TEXT, allDay INTEGER, recurrence TEXT, reminders TEXT,
  exDates TEXT, color TEXT, specialData TEXT, createdAt TEXT, updatedAt TEXT, deletedAt TEXT, syncStatus INTEGER,
  syncRetryCount INTEGER, lastSyncAttempt TEXT, syncError TEXT, isCompleted INTEGER, completedAt TEXT, listId TEXT,
  priority INTEGER, tagIds TEXT, repeatOffsetDate TEXT, sortOrder INTEGER, star INTEGER, checklist TEXT`;

/** The columns that each later version added. */
const addedColumns = [
  [3, 'startTimezoneDefinition TEXT, endTimezoneDefinition TEXT'],
  [4, 'needsCloudSync INTEGER NOT NULL DEFAULT 0'],
  [5, 'trackingLink TEXT'],
  [6, 'pendingCloudRelations TEXT'],
] as const;

/** Writes the file as an older version of the app has left it, without a table for the trackers. */
async function writeOldFile(version: number, rows: readonly SqlRow[]): Promise<void> {
  const added = addedColumns.filter(([since]) => since <= version).map(([, columns]) => columns);
  const database = await device.databases.open('todos.db', {
    version,
    async upgrade(runner) {
      await runner.execute(`CREATE TABLE todos (${[firstColumns, ...added]})`);
    },
  });
  for (const row of rows) {
    const names = Object.keys(row).map(name => `"${name}"`);
    const sql = `INSERT INTO todos (${names}) VALUES (${names.map(() => '?')})`;
    await database.execute(sql, Object.values(row));
  }
  await database.close();
}

test.each([2, 3, 4, 5, 6])('a file of version %i is taken over whole', async version => {
  const stored = {
    id: 'run',
    title: '跑步',
    start: '2024-03-01T10:00:00.000',
    startTimezone: 'America/New_York',
    isCompleted: 1,
    tagIds: 'a,b',
    checklist: '[{"content":"热身","isCompleted":true}]',
  };
  await writeOldFile(version, [stored]);
  const database = new TodoDatabase(device.databases);
  const [todo] = await database.load();
  expect(todo).toEqual(TodoItem.fromJson(stored));

  const changed = todo?.copyWith({
    startTimezoneDefinition: 'BEGIN:VTIMEZONE',
    needsCloudSync: true,
    pendingCloudRelations: { listName: '运动' },
    exDates: [DateTime.wall(2024, 3, 2, 10)],
    trackingLink: {
      seriesId: 'run',
      projectName: '跑步',
      projectRemoteId: '',
      recordType: '',
      isCheckIn: true,
      unit: '',
    },
  });
  const records = database.statementsFor([{ todo_occurrence_key: 'run' }]);
  await database.write(changed ? [changed] : [], [], records);
  expect(await database.load()).toEqual([changed]);
  expect(await database.pendingTrackingActions()).toHaveLength(1);
});

test('the first version told times by the clock of the device', async () => {
  const times = {
    start: '2024-03-01T15:00:00.000Z',
    repeatOffsetDate: '2024-03-02T15:00:00.000Z',
    exDates: '["2024-03-08T15:00:00.000Z","?"]',
  };
  await writeOldFile(1, [
    { id: 'zone', ...times, startTimezone: 'America/New_York' },
    { id: 'all day', ...times, startTimezone: 'America/New_York', allDay: 1 },
  ]);
  await new TodoDatabase(device.databases).load();
  const file = await device.openFile('todos.db');
  expect(await file.query('SELECT id, start, repeatOffsetDate, exDates FROM todos')).toEqual([
    {
      id: 'zone',
      start: '2024-03-01T10:00:00.000',
      repeatOffsetDate: '2024-03-02T10:00:00.000',
      exDates: '["2024-03-08T10:00:00.000"]',
    },
    { id: 'all day', ...times },
  ]);
});
