/*
 * Switches a test host between the user's data and the examples, and checks that neither side's
 * writes end up in the other. Windows opened before a change lose their role, so each step opens a
 * new one to see what is shown now. Reminders are the exception: the user's own still ring and are
 * answered while the examples are shown. The last test works on the folders alone, and starts
 * again from what a crash leaves on disk.
 */
import { readdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { DatabaseSchema } from '../src/platform/sqlite.ts';
import { DemoFolder } from './demo_folder.ts';
import { createTestDevice } from './testing/test_device.ts';
import { startTestHost, type TestWindow } from './testing/test_host.ts';

const schema: DatabaseSchema = {
  version: 1,
  // A second run on the same file would fail, as the table exists by then; opening the database
  // again at version 1 relies on this being skipped.
  upgrade: async runner => {
    await runner.execute('CREATE TABLE notes (text TEXT)');
  },
};

const insert = 'INSERT INTO notes VALUES (?)';

/** Changes the folder, and waits until the window has given up its role: a page would be loaded again. */
async function startAnew({ windows }: TestWindow, change: () => Promise<void>): Promise<void> {
  // Not awaited, because the role of the window is what shows that the change has reached it.
  void change();
  await vi.waitFor(() => expect(windows.role).toBe('guest'), 30_000);
}

test('the windows change over and back, and what one still knows never reaches the other folder', async () => {
  await using host = await startTestHost();
  const { dataFolder, preferences } = host.device;
  const own = await host.openWindow();
  const waiting = await host.openWindow();
  const notes = await own.databases.open('notes.db', schema);
  // Runs during the change, while the database still takes writes, so this row must be there at
  // the end.
  own.windows.beforeHandOver(async () => {
    await notes.execute(insert, ['last words']);
  });
  await own.preferences.write({ theme: 'light' });

  await startAnew(own, () => own.demoSession.open({ theme: 'dark' }));
  // Both folders have a database of this name, so a late write has to fail rather than land in the
  // other one.
  await expect(notes.execute(insert, ['too late'])).rejects.toMatchObject({ kind: 'closed' });
  const demo = await host.openWindow();
  expect([demo.isDemo, demo.windows.role, demo.preferences.getString('theme')]).toEqual([
    true,
    'owner',
    'dark',
  ]);
  // Neither a window that sleeps through the change nor one that only waited gets at the other data.
  own.disconnect();
  await expect(own.preferences.write({ theme: 'stale' })).rejects.toThrow();
  // This settles without an error, so only the roles show that nothing was taken over.
  await waiting.windows.takeOver();
  expect([waiting.windows.role, demo.windows.role]).toEqual(['guest', 'owner']);

  // The same database name and the same setting as in the user's folder: a mix-up would show below
  // as a missing row or as "stale" instead of "light".
  await demo.databases.open('notes.db', schema);
  await demo.preferences.write({ theme: 'stale' });
  await startAnew(demo, () => demo.demoSession.close());
  const again = await host.openWindow();
  expect([again.isDemo, again.windows.role, preferences.getString('theme')]).toEqual([
    false,
    'owner',
    'light',
  ]);
  const kept = await again.databases.open('notes.db', schema);
  expect(await kept.query('SELECT text FROM notes')).toEqual([{ text: 'last words' }]);
  // The examples are removed only after the user's folder is shown again, so a new window can be
  // open before they are gone.
  await vi.waitFor(async () => expect(await readdir(join(dataFolder, '..'))).toEqual(['data']), 30_000);
});

test("the user's own reminders ring among the examples, and are answered there", async () => {
  await using host = await startTestHost();
  const { clock, reminders, ringer } = host.device;
  const texts = { reading: null, title: '看牙', body: '', payload: 'dentist', isContinuous: true };
  // Due 60,000 ms from now, exactly the time by which the clock is advanced below.
  const reminder = { ...texts, id: 'event|dentist|1', time: clock.instant + 60_000 };
  const plan = { revision: 1, reminders: [reminder], sound: null, isAlarm: false };
  await reminders.replacePlan(plan);
  const own = await host.openWindow();
  await startAnew(own, () => own.demoSession.open({}));
  const demo = await host.openWindow();

  clock.advance(60_000);
  expect(ringer.rung).toHaveLength(1);
  // The ringer has rung by now, but the window hears of it through a message, and so is polled.
  await vi.waitFor(() => expect(demo.reminders.told.value).toHaveLength(1), 30_000);
  const [told] = demo.reminders.told.value;
  // The plan of the examples names the user's own reminder, too, and does not ring for it.
  await demo.reminders.replacePlan({ ...plan, reminders: told ? [told.reminder] : [] });
  expect((await demo.reminders.readPlan())?.reminders).toEqual([]);
  await demo.reminders.snooze(told?.reminder.id ?? '');
  expect(reminders.told.value).toMatchObject([{ reminder: { id: reminder.id }, state: 'snoozed' }]);
  await demo.reminders.settle([told?.reminder.id ?? '']);
  expect(reminders.told.value).toEqual([]);
  // Neither the answers nor the plan written from the examples have changed the user's plan.
  expect(await reminders.readPlan()).toEqual(plan);
});

// Each row changes the folder between two starts. Only an intact one brings "dark" back; a renamed
// one is cleared away, while one with a foreign host.json is neither shown nor deleted.
test.each<[string, (path: string) => Promise<void>, { isShown: boolean; left: string[] }]>([
  ['while they are shown', async () => {}, { isShown: true, left: ['data', 'data-demo-session'] }],
  ['on their way in or out', path => rename(path, `${path}.unfinished`), { isShown: false, left: ['data'] }],
  [
    'beside a folder of that name which is not theirs',
    path => writeFile(join(path, 'host.json'), '{}'),
    { isShown: false, left: ['data', 'data-demo-session'] },
  ],
])('after a crash %s', async (_, crash, { isShown, left }) => {
  await using device = await createTestDevice();
  const path = `${device.dataFolder}-demo-session`;
  // Closing leaves the folder on disk, so the second DemoFolder below finds it as the next start
  // would.
  const before = new DemoFolder(device.dataFolder, device);
  await before.create({ theme: 'dark' });
  await before.close();
  await crash(path);

  const demo = new DemoFolder(device.dataFolder, device);
  await demo.reopen();
  expect(demo.ports?.preferences.getString('theme')).toBe(isShown ? 'dark' : undefined);
  expect(await readdir(join(path, '..'))).toEqual(left);
  await demo.close();
});
