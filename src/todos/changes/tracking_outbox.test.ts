import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { TodoTrackers, TodoTrackingRecord } from '../../events/model/todo_trackers.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { TodoDatabase } from '../store/todo_database.ts';
import { TrackingOutbox } from './tracking_outbox.ts';

let device: TestDevice;
let database: TodoDatabase;

beforeEach(async () => {
  device = await createTestDevice();
  database = new TodoDatabase(device.databases);
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

const record = (key: string, value = '') => ({ todo_occurrence_key: key, value });
const write = (...records: TodoTrackingRecord[]) => database.write([], [], database.statementsFor(records));

/** Runs the outbox, and gives what the trackers were asked to write. */
async function process(apply = async (_: TodoTrackingRecord): Promise<void> => {}): Promise<unknown[]> {
  const asked: unknown[] = [];
  const applyTodoTrackingRecord: TodoTrackers['applyTodoTrackingRecord'] = async action => {
    asked.push(`${action.todo_occurrence_key}${action.value}`);
    await apply(action);
  };
  const trackers = { applyTodoTrackingRecord } as TodoTrackers;
  await new TrackingOutbox(database, trackers).processTrackingActions();
  return asked;
}

test('each day is written once, the later of two records of it', async () => {
  await write(record('a', '1'), record('b'));
  // A record may hold a long description.
  const long = '2'.repeat(100_000);
  await write(record('a', long));
  expect(await process()).toEqual(['b', `a${long}`]);
  expect(await process()).toEqual([]);
});

test('a record that cannot be read or written stays and holds up no other', async () => {
  await write(record('a'), record('b'), record('c'));
  const file = await device.openFile('todos.db');
  await file.execute("UPDATE todo_tracking_actions SET payload = '{' WHERE occurrence = 'a'");
  const refused = await process(async ({ todo_occurrence_key: key }) => {
    if (key === 'b') throw new TypeError('odd value');
  });
  expect(refused).toEqual(['b', 'c']);
  expect(await process()).toEqual(['b']);
  expect(await database.pendingTrackingActions()).toEqual([{ occurrence: 'a', payload: '{' }]);
});

test('while the trackers cannot store anything, all wait in order', async () => {
  await write(record('a'), record('b'));
  const full = () => Promise.reject(new SqlError('full', 'disk full'));
  expect(await process(full)).toEqual(['a']);
  expect(await process()).toEqual(['a', 'b']);
});

test('what is recorded anew while the trackers write the old record stays', async () => {
  await write(record('a', '1'));
  expect(await process(() => write(record('a', '2')))).toEqual(['a1']);
  expect(await process()).toEqual(['a2']);
});
