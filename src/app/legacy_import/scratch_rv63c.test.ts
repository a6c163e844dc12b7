/*
 * Starts the app on a device with a folder of old database files and looks at what has arrived.
 * One helper lays the files, another lists all items as a sorted line, and that line is compared
 * with the expected one. The first two tests break the start at a later point in each round,
 * reopen the device and start it undisturbed; the third has two devices on one account. Results
 * are written to stderr.
 */
import { existsSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { Deadline, deadlyDevice } from '../../../tests/harness/deadly_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import type { Services } from '../../app_state/services.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { arrangeManagerKey } from '../../special_days/shifts/store/arrange_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { startServices } from '../start/fixtures/start_services.ts';

const folderOf = ({ dataFolder }: TestDevice) => join(dataFolder, 'cvcalendar');
/**
 * A folder that does not exist counts as one without files.
 */
const filesOf = (device: TestDevice) => (existsSync(folderOf(device)) ? readdirSync(folderOf(device)) : []);
function lay(device: TestDevice) {
  mkdirSync(folderOf(device), { recursive: true });
  // Every table begins with the same three columns; ids count from 1, and the other two are 0. A
  // row therefore gives only the values of its own columns.
  const make = (name: string, cols: string, ...rows: string[]) => {
    const f = new Sqlite(join(folderOf(device), `${name}.db`));
    f.exec(`CREATE TABLE ${name} (id INTEGER PRIMARY KEY, is_delete, sync_id, ${cols})`);
    rows.forEach((r, i) => f.exec(`INSERT INTO ${name} VALUES (${i + 1},0,0,${r})`));
    f.close();
  };
  // An old type 4 is a birthday, so e2 must arrive. The third row has a feed's id and no special
  // data, so it must not.
  make(
    'event',
    'title,event_type,rss_id,start_year,start_month,start_day',
    "'e1',0,0,2025,6,20",
    "'e2',4,0,1980,6,20",
    "'feed',0,9,2025,6,20",
  );
  make('rss', 'x');
  make('todo', 'content,tag', "'t1','tag'", "'t2',''");
  make('note', 'content,color', "'n1',1", "'n2',0");
  make('record', 'name,value,year,month,day', "'r','1',2025,6,1", "'r','2',2025,6,2");
  make(
    'arrange',
    'name,work_list,date_work_map,enable,start_year,start_month,start_day,end_year,end_month,end_day',
    "'p1','[]','[]',1,2025,6,1,2025,6,30",
    "'p2','[]','[]',0,2025,6,1,2025,6,30",
  );
}
/**
 * Nothing is made unique, so an item taken over twice shows up twice and spoils the comparison
 * just as a lost one does.
 */
const all = (s: Services) =>
  [
    ...s.get(eventManagerKey).events.map(e => e.title),
    ...s.get(todoManagerKey).todos.map(e => e.title),
    ...s.get(noteManagerKey).notes.map(e => e.title),
    ...s.get(recordManagerKey).records.map(e => e.name + e.value),
    ...s.get(arrangeManagerKey).plans.map(e => e.name),
  ]
    .sort()
    .join(' ');
/**
 * In sorted order, and without the feed's event. Records are named by name and value, hence r1 and
 * r2.
 */
const whole = 'e1 e2 n1 n2 p1 p2 r1 r2 t1 t2';

test('killed anywhere, twice', async () => {
  const bad: unknown[] = [];
  let wait = 0;
  for (; wait < 400; wait += 1) {
    let device = await createTestDevice();
    lay(device);
    let dead = false;
    // The second start, on the reopened device, is stopped after half the wait: with 7 the limits
    // are 7 and 3. So it also meets what a broken start has left.
    for (const at of [wait, wait >> 1]) {
      const deadline = new Deadline(at);
      deadline.start();
      // True only if the deadline came first. A start that ends by itself gives false, whether it
      // worked or failed.
      const one = await Promise.race([
        deadline.dead.then(() => true),
        startServices(deadlyDevice(device, deadline)).then(
          () => false,
          () => false,
        ),
      ]);
      dead ||= one;
      device = await device.reopen();
    }
    // This start has no deadline, and has to finish whatever the two before it left undone.
    const s = await startServices(device);
    // Old files may stay behind only under a name that contains "kept".
    if (all(s) !== whole || filesOf(device).some(n => !n.includes('kept')))
      bad.push([wait, all(s), filesOf(device)]);
    await device.dispose();
    // Once neither start was cut off, a longer wait would test nothing new.
    if (!dead) break;
  }
  process.stderr.write(`KILL waits ${wait} bad ${JSON.stringify(bad)}\n`);
}, 200_000);

test('full disk anywhere', async () => {
  const bad: unknown[] = [];
  let wait = 0;
  for (; wait < 400; wait += 1) {
    let device = await createTestDevice();
    lay(device);
    const deadline = new Deadline();
    deadline.failAt(wait, new Error('ENOSPC'));
    // The start may fail from the error set above; what counts is the next one.
    await startServices(deadlyDevice(device, deadline)).catch(() => {});
    const failed = !deadline.endFailures() ? true : true;
    device = await device.reopen();
    const s = await startServices(device);
    if (all(s) !== whole || filesOf(device).some(n => !n.includes('kept')))
      bad.push([wait, all(s), filesOf(device)]);
    await device.dispose();
    if (!failed || wait > 90) break;
  }
  process.stderr.write(`FULL waits ${wait} bad ${JSON.stringify(bad)}\n`);
}, 200_000);

test('signed in', async () => {
  const service = await TestService.start();
  const anna = ['anna@example.com', 'secret'] as const;
  await service.signUp(...anna);
  const [a, b] = await Promise.all([CloudDevice.start(service), CloudDevice.start(service)]);
  await Promise.all([a.signIn(...anna), b.signIn(...anna)]);
  await a.settle();
  // The files are laid only after the device has settled with the account, so they meet a session
  // that already exists.
  lay(a.device);
  await a.kill();
  process.stderr.write(`SIGNED a ${all(a.services)}\n`);
  await a.settle();
  await b.settle();
  // A second turn for the first device, after the other has settled, before the two are compared.
  await a.settle();
  process.stderr.write(`SIGNED a ${all(a.services)} b ${all(b.services)} ${filesOf(a.device)}\n`);
  // One after the other with the service last, so it is still there while the devices close.
  for (const one of [a, b, service]) await one[Symbol.asyncDispose]();
}, 60_000);
