/*
 * Checks that the devices of one account show the same records, without doubles, after a data
 * folder was copied or put back, or one file was read on two machines. `makeAll` fills five stores
 * under one title, `renameAll` changes whatever they hold, and `shownOn` reads the same five for
 * the comparison. The tests share one cloud and its list of devices. Each device has a clock of
 * its own, and the order of changes, sign-ins and calls of `settle` is part of each case.
 */
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { TestDevice } from '../../../host/testing/test_device.ts';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { newDevices } from '../../../tests/harness/new_devices.ts';
import { anna } from '../../../tests/harness/two_devices.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { EventImportSheetState } from '../../exchange/import/event_import_sheet.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { ShiftKind } from '../../special_days/shifts/plan/shift_kind.ts';
import { ShiftPlan } from '../../special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { importTodosCsv } from '../../todos/many/todo_files.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';

const cloud = newDevices(anna);
/**
 * The list is taken out once, before any device has started, so the tests count on `start` adding
 * to this same array.
 */
const { devices } = cloud;

// `void` matters: Vitest calls a function that `beforeEach` returns as a clean-up, and the spy is
// itself a function.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

async function startDevice(options?: Parameters<typeof cloud.start>[0]): Promise<CloudDevice> {
  const device = await cloud.start(options);
  device.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  return device;
}

/** Copies the data folder of a device, as a user does while the app is closed. */
async function copyFolder(device: CloudDevice): Promise<string> {
  const copy = await mkdtemp(join(tmpdir(), 'copy-'));
  onTestFinished(() => rm(copy, { recursive: true }));
  // The preferences may still be writing their file.
  await device.kill(({ dataFolder }) => vi.waitFor(() => cp(dataFolder, copy, { recursive: true })));
  return copy;
}

const start = DateTime.wall(2025, 6, 16);

/** Makes one record of each kind of which devices make many. */
async function makeAll({ todos, services }: CloudDevice, title: string): Promise<void> {
  // The title serves as the id too, so a second call on the same device needs another title.
  // Renaming leaves the id alone: 'tea' is still deleted by it after its title has changed.
  await todos.addTodo(new TodoItem({ id: title, title }));
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ id: title, title }));
  await services.get(noteManagerKey).createNote(new Note({ title, content: `<p>${title}</p>` }));
  const record = { year: 2025, month: 6, day: 17, hour: 7, minute: 5, name: '体重', value: title };
  await services.get(recordManagerKey).createRecords([new TrackerRecord(record)]);
  const workList = [new ShiftKind({ id: 1, index: 1, name: '早班' })];
  const plan = new ShiftPlan({ name: title, start, end: start.addDays(14), workList });
  await services.get(arrangeManagerKey).addPlan(plan);
}

/** Renames all records, as somebody does who sees them. */
async function renameAll({ todos, services }: CloudDevice, title: string): Promise<void> {
  for (const { id } of todos.todos) await todos.updateTodo(id, todo => todo.copyWith({ title }));
  const events = services.get(eventManagerKey);
  for (const { id } of events.events) await events.saveEvent(id, event => event.copyWith({ title }));
  const notes = services.get(noteManagerKey);
  for (const { id } of notes.notes) {
    await notes.saveNote(id, note => note.copyWith({ title, content: `<p>${title}</p>` }));
  }
  const trackers = services.get(recordManagerKey);
  for (const { id } of trackers.records) {
    await trackers.updateRecord(id, record => record.copyWith({ value: title }));
  }
  const plans = services.get(arrangeManagerKey);
  for (const { id } of plans.plans) await plans.updatePlan(id, plan => plan.copyWith({ name: title }));
}

/**
 * The lists are compared in order and with their length: a record that is there twice shows as one
 * entry too many.
 */
const shownOn = ({ todos, services }: CloudDevice) => ({
  todos: todos.todos.map(({ title }) => title),
  events: services.get(eventManagerKey).events.map(({ title }) => title),
  notes: services.get(noteManagerKey).notes.map(({ title, content }) => [title, content]),
  records: services.get(recordManagerKey).records.map(({ value }) => value),
  plans: services.get(arrangeManagerKey).plans.map(({ name }) => name),
});

test.each(['the old machine', 'the new one'])(
  'what was copied to another machine before the sign-in is there once, as %s had it last',
  async place => {
    const old = await startDevice();
    await makeAll(old, 'milk');
    const copy = await copyFolder(old);
    const prepare = ({ dataFolder }: TestDevice) => cp(copy, dataFolder, { recursive: true });
    const other = await startDevice({ prepare });
    // `first` makes the change and signs in first; `last` follows with the records as they were
    // copied.
    const [first, last] = place === 'the new one' ? [other, old] : [old, other];
    first.device.clock.advance(60_000);
    await renameAll(first, 'oat milk');
    // Read before any sign-in: the measure is what `first` had on its own, not what the sync makes
    // of it.
    const wanted = shownOn(first);
    for (const device of [first, last]) {
      await device.signIn(...anna);
      await device.settle();
    }
    // `last` signed in after `first` had settled, so `first` has to look once more for what came
    // up since.
    await first.settle();
    expect(devices.map(shownOn)).toEqual([wanted, wanted]);
  },
);

test.each([0, 1])(
  'what two computers have read from the same file is there once, as somebody has changed it (%i)',
  async turn => {
    const readFile = async (device: CloudDevice) => {
      const { services, todos } = device;
      device.device.clock.advance(60_000);
      // One header and two equal lines: these are two to-dos, and have to stay two after the
      // import as well as after the sync.
      const bytes = new TextEncoder().encode('待办\nmilk\nmilk');
      device.device.userFiles.picked = [{ name: 'a.csv', type: 'text/csv', bytes }];
      await importTodosCsv(services);
      const { events } = parseIcsText(
        'BEGIN:VCALENDAR\nBEGIN:VEVENT\nUID:1\nSUMMARY:milk\nDTSTART:20250617T090000\nEND:VEVENT\nEND:VCALENDAR',
      );
      await new EventImportSheetState(services, events, { isFile: true }).importEvents();
      expect(todos.todos).toHaveLength(2);
    };
    const [home, office] = [await startDevice(), await startDevice()];
    // `office` signs in first in both turns. So in turn 0 the unchanged records reach the service
    // first, and in turn 1 the changed ones.
    const [edited, untouched] = turn === 0 ? [home, office] : [office, home];
    await readFile(edited);
    edited.device.clock.advance(60_000);
    await renameAll(edited, 'oat milk');
    // Counted from its start, the edited device reads at minute 1 and renames at minute 2, while
    // the other reads at minute 61. The later import must not win over the change made by hand.
    untouched.device.clock.advance(3_600_000);
    await readFile(untouched);
    for (const device of [office, home]) {
      await device.signIn(...anna);
      await device.settle();
    }
    await office.settle();
    // `toMatchObject` leaves out the notes, records and plans, but the listed arrays have to match
    // in length, so a doubled record fails.
    const wanted = { todos: ['oat milk', 'oat milk'], events: ['oat milk'] };
    expect(devices.map(shownOn)).toMatchObject([wanted, wanted]);
  },
);

const taken = 'taken to another machine';
/**
 * Begins with `taken`, so that `startsWith(taken)` below holds for both ways of moving the folder.
 */
const takenWithoutOwner = `${taken} after the sign-out`;

test.each(['put back', 'put back after its session has ended', taken, takenWithoutOwner])(
  'a data folder that was %s takes back nothing that others have written since',
  async way => {
    const [a, b] = [await startDevice(), await startDevice()];
    for (const device of [a, b]) await device.signIn(...anna);
    await makeAll(a, 'milk');
    for (const device of [a, b]) await device.settle();
    // Until `goOnline` is called nothing of `a` reaches the service, so the copy holds changes
    // that were tried in vain beside others that were never tried.
    const goOnline = cloud.service.fault('unreachable');
    await renameAll(a, 'oat milk');
    await makeAll(a, 'tea');
    await a.queue.persistAndProcess();
    // Nobody has tried to send these changes.
    await a.todos.updateTodo('tea', todo => todo.copyWith({ location: 'shop' }));
    const tick = { year: 2025, month: 6, day: 17, name: '喝水' };
    await a.services.get(recordManagerKey).createRecords([new TrackerRecord(tick)]);
    if (way === takenWithoutOwner) await a.users.signOut();
    const copy = await copyFolder(a);
    goOnline();
    if (way === takenWithoutOwner) await a.signIn(...anna);
    for (const device of [a, b]) await device.settle();
    // On a busy machine, more time passes until one of the devices has settled.
    b.device.clock.advance(3_600_000);
    await renameAll(b, 'soy milk');
    // The copy still holds 'tea' as a to-do that was not sent. It must not come back from there.
    await b.todos.deleteTodo('tea');
    for (const device of [b, a]) await device.settle();
    const wanted = shownOn(b);

    if (way.startsWith(taken)) {
      await startDevice({ prepare: ({ dataFolder }) => cp(copy, dataFolder, { recursive: true }) });
    } else {
      await a.kill(async device => {
        // The databases are closed before their files are removed, and the folder is removed
        // before the copy comes in: copying over it would leave behind files that only the newer
        // folder has.
        device.databases.closeAll();
        await rm(device.dataFolder, { recursive: true });
        await cp(copy, device.dataFolder, { recursive: true });
        a.device = await device.reopen();
      });
    }
    for (const device of devices) {
      // Only the folder that was simply put back is to go on with the session stored in it.
      if (way !== 'put back') await device.signIn(...anna);
      await device.settle();
    }
    for (const device of devices) await device.settle();
    // These are three devices when the folder was taken to another machine, else two.
    expect(devices.map(shownOn)).toEqual(devices.map(() => wanted));
  },
);
