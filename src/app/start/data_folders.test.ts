/*
 * Checks that stored data outlive a change of the app and of its database versions. One test thaws
 * frozen data folders and compares what the started services show with a stored text. The other
 * writes fresh data and takes the device through two restarts, then starts it once more with
 * raised versions. `raiseVersions` works by replacing `databases.open`, so it has to run before
 * the services start.
 */
import { readFile } from 'node:fs/promises';
import { expect, test, vi } from 'vitest';
import type { TestDevice } from '../../../host/testing/test_device.ts';
import {
  createDeviceInShanghai,
  databaseTexts,
  frozenNames,
  shownFileOf,
  thaw,
} from '../../../tests/harness/data_folders.ts';
import { keepEveryKindOfData } from '../../../tests/harness/every_kind_of_data.ts';
import { shownData } from '../../../tests/harness/shown_data.ts';
import { startServices } from './fixtures/start_services.ts';

/** Opens all files with a higher version, as the app will once something in each of them has changed. */
function raiseVersions({ databases }: TestDevice): void {
  // Kept before the spy takes its place: calling `databases.open` inside the mock would call the
  // mock again without end.
  const { open } = databases;
  vi.spyOn(databases, 'open').mockImplementation((name, schema) =>
    open.call(databases, name, { ...schema, version: schema.version + 1 }),
  );
}

/**
 * Gives two cases for each frozen folder. They differ in the last entry, which prepares the device
 * and does nothing for 'this' version.
 */
const folders = (await frozenNames()).flatMap(name => [
  ['this', name, () => {}] as const,
  ['the next', name, raiseVersions] as const,
]);

test.each(folders)('%s version shows all that was in the data folder of %s', async (_, name, prepare) => {
  await using device = await thaw(name);
  prepare(device);
  const shown = shownData(await startServices(device));
  // Both cases of a folder are held to the same text, so raising the versions must not change what
  // is shown.
  expect(shown).toBe(await readFile(shownFileOf(name), 'utf8'));
});

test('the next version of each file keeps what this one writes', async () => {
  const first = await createDeviceInShanghai();
  await keepEveryKindOfData(first);
  // The second start ends what the first has left to do.
  const second = await first.reopen();
  const shown = shownData(await startServices(second));
  const third = await second.reopen();
  // Read after the reopening but before the services start with raised versions, so the texts
  // still carry the old numbers.
  const before = await databaseTexts(third.dataFolder);
  for (const [name, text] of before) {
    // A database without rows would pass the comparison below without proving that rows are kept.
    expect(text, `keepEveryKindOfData leaves nothing in ${name}.db`).toContain('INSERT INTO');
  }

  raiseVersions(third);
  expect(shownData(await startServices(third))).toBe(shown);
  await using device = await third.reopen();
  // The first number in each text is taken as the version and raised by one, 7 to 8 for instance.
  // All other text must stay the same, rows included.
  const raised = [...before].map(([name, text]) => {
    const [version = ''] = /\d+/.exec(text) ?? [];
    return [name, text.replace(version, `${Number(version) + 1}`)];
  });
  expect([...(await databaseTexts(device.dataFolder))]).toEqual(raised);
});
