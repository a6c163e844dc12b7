import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  renameSync,
  statSync,
  truncateSync,
} from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { Deadline, deadlyDevice } from '../../../tests/harness/deadly_device.ts';
import { openTodoStore } from '../../../tests/harness/open_stores.ts';
import { noEffects } from '../../app_state/effects.ts';
import { Services } from '../../app_state/services.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import type { Device } from '../../platform/device.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { TodoAccountStore, todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoTagManager, todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { startServices } from '../start/fixtures/start_services.ts';
import { importOldFile } from './import_old_data.ts';
import { oldTodos } from './old_kinds.ts';

type Row = Readonly<Record<string, string | number | null>>;

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

const folderOf = ({ dataFolder }: TestDevice) => join(dataFolder, 'cvcalendar');
/**
 * Gives an empty list where there is no folder, since readdirSync would throw.
 */
const filesOf = (device: TestDevice) => (existsSync(folderOf(device)) ? readdirSync(folderOf(device)) : []);

/** Writes each table into a file of its own, as the earlier app has left them. */
function layOldFiles(device: TestDevice, tables: Readonly<Record<string, readonly Row[]>>): void {
  mkdirSync(folderOf(device), { recursive: true });
  for (const [table, rows] of Object.entries(tables)) {
    const file = new Sqlite(join(folderOf(device), `${table}.db`));
    // A table gets each column that one of its rows names. The first two are there in any case,
    // since the import decides by them whether a row is nowhere else.
    const columns = [...new Set(['is_delete', 'sync_id', ...rows.flatMap(Object.keys)])];
    // The columns have no type, so SQLite keeps values as they are given: '6' stays text and 2025
    // a number.
    file.exec(`CREATE TABLE ${table} (id INTEGER PRIMARY KEY, ${columns.map(name => `"${name}"`)})`);
    const insertion = file.prepare(
      `INSERT INTO ${table} (${columns.map(name => `"${name}"`)}) VALUES (${columns.map(() => '?')})`,
    );
    for (const row of rows) insertion.run(columns.map(name => row[name] ?? null));
    file.close();
  }
}

/**
 * Made for a using declaration, which closes the file at the end of its block, also when an
 * expectation fails.
 */
function openOldFile(device: TestDevice, name: string): Disposable & { readonly file: Sqlite.Database } {
  const file = new Sqlite(join(folderOf(device), name));
  return { file, [Symbol.dispose]: () => void file.close() };
}

/**
 * The rss_id alone does not make an event one of a feed: with event_type 4 or 2 it is taken over,
 * while the next test has a row with the same rss_id and no event_type that is not.
 */
const birthday = { event_type: 4, rss_id: 5, start_year: 1966, start_month: 7, start_day: 14 };
const june = { start_year: 2025, start_month: 6, start_day: 1, end_year: 2025, end_month: 6, end_day: 30 };

test('what the earlier app has kept is there at the first start, each row as a new one would be', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  layOldFiles(device, {
    event: [
      { title: '看牙', start_year: 2025, start_month: 6, start_day: 20, start_hour: 9, remind_list: '4' },
      { title: '妈妈', ...birthday },
      { title: '结婚', ...birthday, event_type: 2 },
      { title: '高考', ...birthday, event_type: 2, ext_data: '{"specialData":{"type":6}}' },
      { title: '已上传', sync_id: 7 },
    ],
    rss: [{ title: '新闻' }],
    todo: [
      { content: '买票', tag: '出行 ', priority: 3 },
      { content: '已删除', is_delete: 1 },
    ],
    note: [
      { content: '<p> </p><p>牛奶</p>', color: -16777216, create_time: 1_700_000_000 },
      { content: '<p></p>', color: null, is_lock: 1 },
    ],
    record: [{ name: '体重', value: '61.5', year: 2025, month: '6', day: 17, min: 5 }],
    arrange: [
      { name: '早晚班', work_list: '[]', date_work_map: '[]', enable: 1, ...june },
      { name: '损坏', work_list: '[{' },
    ],
  });

  const services = await startServices(device);
  const [dentist, mother, ...others] = services.get(eventManagerKey).events;
  expect(others.map(({ title, categoryId }) => [title, categoryId])).toEqual([
    ['结婚', 'default_category_anniversary'],
    ['高考', 'default_category_countdown'],
  ]);
  expect(dentist).toMatchObject({ title: '看牙', categoryId: 'default_category_none', needsCloudSync: true });
  expect([dentist?.start?.toIso(), dentist?.reminders?.length]).toEqual(['2025-06-20T09:00:00.000', 1]);
  expect(mother).toMatchObject({ title: '妈妈', categoryId: 'default_category_birthday' });
  const [ticket, ...otherTodos] = services.get(todoManagerKey).todos;
  expect([ticket?.title, otherTodos]).toEqual(['买票', []]);
  // The old tag ends in a space, the new one does not.
  expect(services.get(todoTagManagerKey).findTag(ticket?.tagIds[0] ?? '')?.name).toBe('出行');
  const notes = services
    .get(noteManagerKey)
    .notes.map(({ title, colorValue, createdAt, isLock }) => [
      ...[title, colorValue, createdAt.instant, isLock],
    ]);
  // As a signed number of 32 bits, 0xff000000 is -16777216. The old time is in seconds and the new
  // one in milliseconds. A note without a time gets the present one, and one without text a fixed
  // title.
  expect(notes.sort()).toEqual([
    ['无标题', 0xff4caf50, device.clock.instant, true],
    ['牛奶', 0xff000000, 1_700_000_000_000, false],
  ]);
  const trackers = services.get(recordManagerKey);
  expect(trackers.records).toMatchObject([{ name: '体重', value: '61.5', month: 6, minute: 5 }]);
  // One category is stored for the name, though the old row gives none.
  expect(trackers.storedCategories('体重')).toHaveLength(1);
  expect(services.get(arrangeManagerKey).activePlan?.name).toBe('早晚班');
  // This file stays, since one of its plans could not be read and is nowhere else.
  expect(filesOf(device)).toEqual(['arrange.db.kept-1']);
  // Unreadable rows are noted under the new file they were meant for, not under the old one.
  expect([...device.databases.unread.idsByPlace.keys()]).toEqual(['arranges.db']);
});

test('events of a feed, and kinds that nobody has made, stay in the file', async () => {
  await using device = await createTestDevice();
  layOldFiles(device, {
    event: [
      { title: '球赛', rss_id: 5 },
      { title: '节日', event_type: 3 },
    ],
  });
  // While the earlier app runs, its last rows are only in the log of the file.
  using earlierApp = openOldFile(device, 'event.db');
  // As long as this connection is open, the row added next stays in the log beside the file.
  // Closing the last connection would move it into the file.
  earlierApp.file.pragma('journal_mode = WAL');
  earlierApp.file.exec("INSERT INTO event (title, rss_id) VALUES ('决赛', 5)");
  expect((await startServices(device)).get(eventManagerKey).events).toEqual([]);
  // No row could be turned into an event, so fewer were readable than were wanted, and the file is
  // kept.
  expect(filesOf(device)).toEqual(['event.db.kept-1']);
  using kept = openOldFile(device, 'event.db.kept-1');
  // The last title was only in the log, and would be missing if the file had been kept without it.
  expect(kept.file.prepare('SELECT title FROM event').pluck().all()).toEqual(['球赛', '节日', '决赛']);
});

test('of a file that was cut short, whole rows are there', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const content = '牛奶'.repeat(100);
  // Each text takes 600 bytes in UTF-8, so the rows spread over many pages and half of the file
  // still holds a good part of them.
  layOldFiles(device, { note: Array.from({ length: 100 }, () => ({ content })) });
  const path = join(folderOf(device), 'note.db');
  truncateSync(path, statSync(path).size / 2);
  const { notes } = (await startServices(device)).get(noteManagerKey);
  // How many survive depends on how SQLite spreads rows over pages, hence a lower bound.
  expect(notes.length).toBeGreaterThan(30);
  expect(filesOf(device)).toEqual(['note.db.damaged-1']);
});

test('of a file that cannot go, the next start takes only what is new', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const first = await createTestDevice();
  layOldFiles(first, { note: [{ content: '牛奶' }, { content: '面包' }] });
  // By the time this is called, rows and marks are stored. Its failure also skips the removal of
  // the marks, so the next start finds them.
  vi.spyOn(first.oldDatabases, 'finish').mockRejectedValue(new Error('EBUSY'));
  await startServices(first);
  using earlierApp = openOldFile(first, 'note.db');
  // Comes after the first import, so it has no mark yet.
  earlierApp.file.exec("INSERT INTO note (content) VALUES ('鸡蛋')");

  await using device = await first.reopen();
  const { notes } = (await startServices(device)).get(noteManagerKey);
  // A mark is made from the file's name and the whole row, so the first two rows give the same
  // marks again and are not stored twice.
  expect(notes.map(({ title }) => title).sort()).toEqual(['牛奶', '面包', '鸡蛋']);
  expect(filesOf(device)).toEqual([]);
});

test('the last words of a file in a folder that cannot be written are read as well', async () => {
  await using device = await createTestDevice();
  layOldFiles(device, { note: [{ content: '牛奶' }] });
  {
    using earlierApp = openOldFile(device, 'note.db');
    earlierApp.file.pragma('journal_mode = WAL');
    earlierApp.file.exec("INSERT INTO note (content) VALUES ('面包')");
    // Copied while the connection is open, since closing it brings the log into the file and
    // removes it.
    for (const name of ['note.db', 'note.db-wal'])
      copyFileSync(join(folderOf(device), name), join(device.dataFolder, name));
  }
  // With the copies back in place, the second row is once more only in the log.
  for (const name of ['note.db', 'note.db-wal'])
    renameSync(join(device.dataFolder, name), join(folderOf(device), name));
  // SQLite cannot write this file, which holds what programs share of the log, since a folder has its place.
  mkdirSync(join(folderOf(device), 'note.db-shm'));
  const { notes } = (await startServices(device)).get(noteManagerKey);
  expect(notes.map(({ title }) => title).sort()).toEqual(['牛奶', '面包']);
});

test('wherever the import is cut off, each old row is there once after the next start', async () => {
  let device = await createTestDevice();
  const open = async (opened: Device) => {
    const lists = new TodoAccountStore(opened, noEffects);
    const tags = new TodoTagManager(opened, noEffects);
    const todos = await openTodoStore(opened);
    await Promise.all([lists.load(), tags.load()]);
    const services = new Services()
      .provide(todoManagerKey, todos)
      .provide(todoAccountStoreKey, lists)
      .provide(todoTagManagerKey, tags);
    return { todos, tags, bring: () => importOldFile(opened, oldTodos(services)) };
  };
  let isCutOff = true;
  // The deadline gets a larger number each round, until an import is done before it. That round is
  // the last.
  for (let wait = 0; isCutOff; wait++) {
    // Each round has a row of its own, so a missing or doubled one tells which wait was at fault.
    layOldFiles(device, { todo: [{ content: `${wait}`, tag: `${wait}` }] });
    const deadline = new Deadline(wait);
    const { bring } = await open(deadlyDevice(device, deadline));
    // Started after the stores are open, so that the cut falls into the import and not into the
    // opening.
    deadline.start();
    isCutOff = await Promise.race([deadline.dead.then(() => true), bring().then(() => false)]);
    device = await device.reopen();
    // If the first run had already finished the file, this returns at once. Otherwise it stores
    // the rows that have no mark.
    await (await open(device)).bring();
    expect(filesOf(device)).toEqual([]);
  }
  const { todos, tags } = await open(device);
  const found = todos.todos.map(({ title, tagIds }) => [title, ...tagIds.map(id => tags.findTag(id)?.name)]);
  // Makes sure that the import was cut off a number of times, and did not simply win the first
  // race.
  expect(found.length).toBeGreaterThan(10);
  expect(found).toEqual(found.map((_, wait) => [`${wait}`, `${wait}`]));
  // Done by hand, since the variable is assigned anew each round, which an await using declaration
  // does not allow.
  await device.dispose();
});
