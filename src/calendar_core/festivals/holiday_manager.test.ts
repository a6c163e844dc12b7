/*
 * Runs the holiday manager against real database files on a test device. The cases cover what
 * survives a restart, how a file of the first version is taken over, what happens when storing
 * fails, and the order of the list. No case shares a file with another, since each one gets a new
 * device.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { type HolidayChanges, HolidayItem } from './holiday_item.ts';
import { HolidayManager } from './holiday_manager.ts';

let device: TestDevice;

beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

async function start(): Promise<HolidayManager> {
  const manager = new HolidayManager(device.databases, noEffects);
  // Waits for the stored list, because a manager has no holidays before its first load.
  await manager.load();
  return manager;
}

test('begins with the built-in holidays, and keeps what the user makes of them', async () => {
  const manager = await start();
  const find = (holidays: HolidayManager, name: string) =>
    holidays.holidays.find(holiday => holiday.name === name);
  const springFestival = find(manager, '春节');
  expect(springFestival).toMatchObject({ type: 'lunar', month: 1, day: 1, enable: true, isStar: false });
  expect(find(manager, '复活节')?.enable).toBe(false);
  const count = manager.holidays.length;
  const revision = manager.revision.value;

  const created = await manager.create({
    name: '社日',
    type: 'variation',
    year: 3,
    month: 1,
    day: 5,
    enable: true,
  });
  // The year must go back to 0 here, since update keeps what it is not given and the old rule used
  // year for March.
  expect(await manager.update(created.id, { type: 'solar', year: 0, month: 3, day: 20 })).toBe(true);
  await manager.delete(springFestival?.id ?? 0);
  // The holiday was deleted just before, so this stores nothing and must not count as a change.
  expect(await manager.update(springFestival?.id ?? 0, { name: '新年' })).toBe(false);
  // One step each for the create, the first update and the delete.
  expect(manager.revision.value).toBe(revision + 3);

  // Assigned to the shared variable, so that afterEach disposes of the reopened device.
  device = await device.reopen();
  const restarted = await start();
  expect(restarted.holidays).toEqual(manager.holidays);
  // The number is as before because one holiday was added and one deleted. It also shows that a
  // restart does not fill in the built-in ones again.
  expect(restarted.holidays).toHaveLength(count);
  expect(restarted.findById(created.id)).toMatchObject({
    name: '社日',
    type: 'solar',
    month: 3,
    enable: true,
  });
});

test('stars come to a file of the first version, and no holiday comes back', async () => {
  const file = await device.databases.open('holiday.db', {
    version: 1,
    async upgrade(runner) {
      await runner.execute(`create table holiday(id integer PRIMARY KEY autoincrement, holiday_type smallint,
        name text, short_name text, year smallint, month smallint, day smallint, lunar smallint, priority smallint,
        enable smallint)`);
      // By position: id 5, type 0, the two names, year 0, month 6, day 1, lunar 0, priority 0,
      // enable 1.
      await runner.execute("insert into holiday values (5, 0, '厂庆', '', 0, 6, 1, 0, 0, 1)");
    },
  });
  await file.close();
  const manager = await start();
  expect(manager.holidays).toMatchObject([{ id: 5, name: '厂庆', enable: true, isStar: false }]);
  // Storing a star works only if the column was added to the old file.
  expect(await manager.update(5, { isStar: true })).toBe(true);
});

test('a change that cannot be stored fails and changes nothing; the next one tries to open the file again', async () => {
  const manager = new HolidayManager(device.databases, noEffects);
  const open = vi.spyOn(device.databases, 'open').mockRejectedValue(new Error('disk full'));
  await expect(manager.load()).rejects.toThrow('disk full');
  await expect(manager.create({ name: '厂庆' })).rejects.toThrow('disk full');
  expect(manager.holidays).toEqual([]);

  open.mockRestore();
  // Needs no new load call: the change itself gets the file opened after the earlier failure.
  const { id } = await manager.create({ name: '厂庆' });
  const file = await device.openFile('holiday.db');
  await file.execute('drop table holiday');
  // Without the table the write fails before the list is touched, so the old name is still there
  // below.
  await expect(manager.update(id, { name: '校庆' })).rejects.toThrow();
  await expect(manager.delete(id)).rejects.toThrow();
  expect(manager.findById(id)?.name).toBe('厂庆');
});

test('lists what is enabled first, then stars, then by type and date', async () => {
  const manager = new HolidayManager(device.databases, noEffects);
  const festivals: HolidayChanges[] = [
    { name: '母亲节', type: 'variation', year: 5, month: 2 },
    { name: '感恩节', type: 'variation', year: 11, month: 4, day: 4 },
    { name: '春节', type: 'lunar', month: 1, day: 1 },
    { name: '国庆节', type: 'solar', month: 10, day: 1 },
    { name: '护士节', type: 'solar', month: 5, day: 12, enable: false, isStar: true },
    { name: '父亲节', type: 'variation', year: 6, month: 3, isStar: true },
  ];
  // The case's own values come last, so 护士节 stays disabled and ends up last in spite of its star.
  // 母亲节 precedes 感恩节 because in 2025 they fall on 05-11 and 11-27.
  manager.replaceAll(festivals.map(values => new HolidayItem({ enable: true, ...values })));
  expect(manager.holidays.map(holiday => holiday.name)).toEqual([
    '父亲节',
    '国庆节',
    '春节',
    '母亲节',
    '感恩节',
    '护士节',
  ]);
});
