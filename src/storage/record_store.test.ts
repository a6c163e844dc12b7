/*
 * Runs records of several kinds through their managers on a test device with real database files,
 * and checks what is stored and what others are told. The first two tests work from one table, in
 * which each kind brings its own functions to add, find, change and remove a record; the last test
 * uses events alone. The queue handed to the services notes each change in `told` and then ends as
 * `outcome` says. A restart opens the device again and resets both, so what is found afterwards
 * was read from the files.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { startServices } from '../app/start/fixtures/start_services.ts';
import type { RecordChange } from '../app_state/effects.ts';
import type { Services } from '../app_state/services.ts';
import { DateTime } from '../base/time/date_time.ts';
import { Course } from '../courses/data/course.ts';
import { courseManagerKey } from '../courses/data/course_manager.ts';
import { CalendarEvent } from '../events/model/calendar_event.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import { Note } from '../notes/store/note.ts';
import { noteManagerKey } from '../notes/store/note_manager.ts';
import { ShiftPlan } from '../special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../special_days/shifts/store/arrange_manager.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { todoAccountStoreKey } from '../todos/store/todo_account_store.ts';
import { todoTagManagerKey } from '../todos/store/todo_tag_manager.ts';
import { recordManagerKey } from '../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../trackers/data/tracker_record.ts';

let device: TestDevice;
let services: Services;
let told: RecordChange[];
/** How the telling of changes ends; each test sets its own. */
let outcome: () => Promise<void>;

beforeEach(async () => {
  // Keeps the log quiet: a store reports a failed step with `console.error`, and some of these
  // tests make steps fail on purpose.
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
  await restart();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

async function restart(): Promise<void> {
  device = await device.reopen();
  told = [];
  // Must be reset before the services start: a store tells leftover deletions while it loads, and
  // an `outcome` that hangs would hold up the loading.
  outcome = async () => {};
  services = await startServices(device, {
    async queue(changes) {
      // Noted before the outcome is awaited, so that an attempt counts even when it fails or does
      // not end.
      told.push(...changes);
      await outcome();
    },
  });
}

/**
 * Looked up at each call, since a restart replaces `services`; a manager kept in a constant would
 * belong to the earlier run.
 */
const events = () => services.get(eventManagerKey);
const todos = () => services.get(todoManagerKey);
const notes = () => services.get(noteManagerKey);
const trackers = () => services.get(recordManagerKey);
const plans = () => services.get(arrangeManagerKey);
const courses = () => services.get(courseManagerKey);
const tags = () => services.get(todoTagManagerKey);
const lists = () => services.get(todoAccountStoreKey);

const remoteId = '17';
const start = DateTime.wall(2025, 6, 20, 10);
const meeting = new CalendarEvent({ id: 'a', remoteId, start, categoryId: 'default_category_work' });
/**
 * Has no id of its own: the store numbers records, so the first one in a fresh file is found as
 * '1'. Notes and plans work alike.
 */
const run = new TrackerRecord({ name: '跑步', value: '5', ...recordTimeOf(start) });
const work = { accountId: 'default_todo_account', id: 'work' };

interface Kind {
  readonly kind: string;
  /** The statement and the table by which the store deletes a record; the tests make it fail. */
  readonly write: string;
  readonly file: string;
  /**
   * Missing where the record is there from the start, as the tag and the list are.
   */
  add?(): Promise<unknown>;
  find(): object | null | undefined;
  change(): Promise<unknown>;
  remove(): Promise<unknown>;
}

const kinds: readonly Kind[] = [
  {
    kind: 'event',
    file: 'events.db',
    write: 'DELETE ON events',
    add: () => events().addEvent(meeting),
    find: () => events().getEvent('a'),
    change: () => events().saveEvent('a', event => event.copyWith({ title: '例会' })),
    remove: () => events().deleteEvent('a'),
  },
  {
    kind: 'todo',
    file: 'todos.db',
    write: 'DELETE ON todos',
    add: () => todos().addTodo(new TodoItem({ id: 'a', remoteId, start })),
    find: () => todos().getTodo('a'),
    change: () => todos().updateTodo('a', todo => todo.copyWith({ title: '买菜' })),
    remove: () => todos().deleteTodo('a'),
  },
  {
    kind: 'note',
    file: 'notes.db',
    write: 'DELETE ON notes',
    add: () => notes().createNote(new Note({ remoteId, content: '<p>a</p>' })),
    find: () => notes().getNoteById('1'),
    // Two saves in a row must reach the others as one change, from `<p>a</p>` straight to
    // `<p>abc</p>`. `finishWrites` is awaited so that it has been told when the test looks.
    async change() {
      await notes().saveNote('1', note => note.copyWith({ content: '<p>ab</p>' }));
      await notes().saveNote('1', note => note.copyWith({ content: '<p>abc</p>' }));
      await notes().finishWrites();
    },
    remove: () => notes().deleteNote('1'),
  },
  {
    kind: 'record',
    file: 'records.db',
    write: 'DELETE ON records',
    add: () => trackers().createRecord(run),
    find: () => trackers().findRecordById('1'),
    change: () => trackers().updateRecord('1', record => record.copyWith({ value: '6' })),
    remove: () => trackers().deleteRecord('1'),
  },
  {
    kind: 'recordCategory',
    file: 'records.db',
    write: 'DELETE ON record_categories',
    // A category comes into being with the first record that bears its name.
    add: () => trackers().createRecord(run),
    find: () => trackers().categories[0],
    change: () => trackers().changeCategory('跑步', item => item.copyWith({ isStar: true })),
    remove: () => trackers().deleteItem('跑步'),
  },
  {
    kind: 'arrange',
    file: 'arranges.db',
    write: 'DELETE ON arrange',
    add: () => plans().addPlan(new ShiftPlan({ name: '早晚', syncId: 17 })),
    find: () => plans().findPlan(1),
    change: () => plans().updatePlan(1, plan => plan.copyWith({ name: '三班' })),
    remove: () => plans().deletePlan(1),
  },
  {
    kind: 'course',
    file: 'courses.db',
    write: 'DELETE ON course_entities',
    add: () => courses().saveCourse(new Course({ uuid: 'a', name: '数学' })),
    find: () => courses().courseById('a'),
    // The same uuid makes this a replacement and not a second course.
    change: () => courses().saveCourse(new Course({ uuid: 'a', name: '物理' })),
    remove: () => courses().deleteEntity('a'),
  },
  {
    kind: 'todoTag',
    file: 'todo_tag.db',
    write: 'DELETE ON todo_tags',
    find: () => tags().findTag('default_tag_work'),
    change: () => tags().updateTag('default_tag_work', tag => tag.copyWith({ name: '客户' })),
    remove: () => tags().deleteTag('default_tag_work'),
  },
  {
    kind: 'todoList',
    file: 'todo_accounts.db',
    write: 'UPDATE ON accounts',
    find: () => lists().findTodoList('work'),
    change: () => lists().saveLists([work], list => list.copyWith({ name: '客户' })),
    remove: () => lists().deleteList(work),
  },
];

test.each(kinds)('others hear of a $kind what it was, and of its deletion once it is gone', async kind => {
  // Reads `told` anew each time, since the test and `restart` assign new arrays. Other kinds are
  // left out because one step may concern several, such as a run and its category.
  const toldOfKind = () => told.filter(change => change.kind === kind.kind);
  await kind.add?.();
  const previous = kind.find();
  told = [];
  await kind.change();
  const record = kind.find();
  // The array must match in length too, so exactly one change may have been told.
  expect(toldOfKind()).toMatchObject([{ record, previous }]);

  told = [];
  const database = new Sqlite(join(device.dataFolder, kind.file));
  // The trigger is kept in the file, not in this connection, so it also stops the statement of the
  // store. The failed deletion has to reach the caller, leave the record in memory and be told to
  // nobody.
  database.exec(`CREATE TRIGGER full BEFORE ${kind.write} BEGIN SELECT RAISE(ABORT, 'full'); END`);
  await expect(kind.remove()).rejects.toThrow('full');
  expect([kind.find(), told]).toEqual([record, []]);
  database.exec('DROP TRIGGER full');
  database.close();

  // The app is killed before anybody has confirmed the change.
  outcome = () => new Promise(() => {});
  // Not awaited, since it waits for a queue that does not answer. Once the deletion shows up in
  // `told`, it is already in the database, because writing comes before telling.
  void kind.remove();
  await vi.waitFor(() => expect(toldOfKind()).toHaveLength(1));
  await restart();
  // The deletion was kept in the file and is told again on loading. With nothing left after it,
  // the last state serves as both `record` and `previous`.
  expect(toldOfKind()).toMatchObject([{ operation: 'delete', record, previous: record }]);
  // This time the queue had answered, so the deletion was struck off and a further start tells
  // nothing.
  await restart();
  expect([kind.find() ?? null, told]).toEqual([null, []]);
});

test.each(kinds.filter(({ kind }) => ['note', 'record', 'arrange'].includes(kind)))(
  'a new $kind takes the place of no other, though the last number is damaged',
  async kind => {
    await kind.add?.();
    // Makes the stored record differ from what `add` writes. If the second one took number 1
    // again, a run would fall back from '6' to '5' and the comparison would fail.
    await kind.change();
    const first = kind.find();
    const database = new Sqlite(join(device.dataFolder, kind.file));
    // SQLite keeps the last number given out for each AUTOINCREMENT table here; 0 claims that none
    // was.
    database.exec('UPDATE sqlite_sequence SET seq = 0');
    database.close();
    await restart();
    await kind.add?.();
    expect(kind.find()).toEqual(first);
  },
);

test('what came back, while nobody could be told that it was deleted, is not deleted elsewhere', async () => {
  await events().addEvent(meeting);
  // The failure is only logged, so `deleteEvent` still succeeds, but the deletion stays noted as
  // untold.
  outcome = () => Promise.reject(new Error('disk full'));
  await events().deleteEvent('a');
  await events().addEvent(meeting);
  // On loading, the store finds 'a' present again and drops the noted deletion instead of telling
  // it.
  await restart();
  expect([told, events().events.length]).toEqual([[], 1]);
});
