/*
 * Writes database files as older versions had them, with items and records in separate files, and
 * checks what the trackers make of them when they open. Some tests first harm a file or interrupt
 * the opening, and the rest must still be there.
 */
import { truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { Statement } from '../../platform/sqlite.ts';
import { openTrackers } from './fixtures/test_trackers.ts';

/**
 * Creates the file or, if it exists with a lower version, changes it: the statements run as its
 * upgrade. One case below uses this to go from version 4 to 5.
 */
async function writeFileOf(device: TestDevice, name: string, version: number, statements: readonly string[]) {
  const file = await device.databases.open(name, {
    version,
    upgrade: async runner => void (await runner.batch(statements.map((sql): Statement => ({ sql })))),
  });
  await file.close();
}

/**
 * Leaves 咖啡 in both files, 跑步 only with records and 身高 only as an item, so each way for an item to
 * survive can be told apart. `harm` runs when both files are complete and closed, before the
 * opening whose trackers are returned.
 */
async function openOlderFiles(harm: (device: TestDevice) => Promise<unknown> = async () => {}) {
  const device = await createTestDevice();
  await writeFileOf(device, 'records.db', 1, [
    `CREATE TABLE records (id INTEGER PRIMARY KEY AUTOINCREMENT, remote_id TEXT DEFAULT '', name TEXT NOT NULL, type TEXT,
      desc TEXT, unit TEXT, value TEXT, icon_code_point INTEGER, color_value INTEGER, year INTEGER, month INTEGER,
      day INTEGER, hour INTEGER, minute INTEGER, is_deleted INTEGER DEFAULT 0, updated_at INTEGER)`,
    `INSERT INTO records (name, icon_code_point, color_value, year, month, day)
      VALUES ('跑步', 1, 1, 2025, 1, 1), ('跑步', 2, 3, 2025, 2, 1), ('咖啡', 4, 4, 2025, 1, 1)`,
    "INSERT INTO records (name, remote_id, is_deleted) VALUES ('夜宵', '', 1), ('夜宵', '7', 1)",
  ]);
  await writeFileOf(device, 'record_categories.db', 4, [
    'CREATE TABLE record_categories (id INTEGER PRIMARY KEY, name TEXT, is_star INTEGER, color_value INTEGER)',
    "INSERT INTO record_categories VALUES (5, '咖啡', 1, 9), (6, '身高', 0, 0)",
  ]);
  await harm(device);
  const { trackers } = await openTrackers(device);
  return { device, trackers };
}

test('files of older versions keep their items, looks and records', async () => {
  const { device, trackers } = await openOlderFiles();
  // The look of 咖啡 comes from its item, color 9, and not from its record with 4; its table has no
  // icon, hence 0. 跑步 has no item and takes color 3 and icon 2 from its newest record, that of
  // February.
  expect(
    trackers.categories.map(item => [item.name, item.isStar, item.colorValue, item.iconCodePoint]),
  ).toEqual([
    ['咖啡', true, 9, 0],
    ['身高', false, 0, 0],
    ['跑步', false, 3, 2],
  ]);
  expect(trackers.recordsOfName('跑步')).toMatchObject([{ month: 2, needsCloudSync: true }, { month: 1 }]);
  const file = await device.openFile('records.db');
  // Of the two deleted records only the one with a remote id is still there.
  const deleted = await file.query('SELECT remote_id FROM records WHERE is_deleted = 1');
  expect(deleted).toEqual([{ remote_id: '7' }]);
  await device.dispose();
});

test('a takeover that was interrupted begins anew, and one that is done brings nothing back later', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { device, trackers } = await openOlderFiles(async older => {
    // Rejects once only, so the opening here fails and the next one, in `openOlderFiles`, goes
    // through.
    vi.spyOn(older.databases, 'exists').mockRejectedValueOnce(new Error('interrupted'));
    await expect(openTrackers(older)).rejects.toThrow('interrupted');
  });
  const kept = ({ categories, records }: typeof trackers) => [
    categories.map(({ name }) => name),
    records.length,
  ];
  expect(kept(trackers)).toEqual([['咖啡', '身高', '跑步'], 3]);
  // Takes the item and its one record away, which leaves two. The older files must not bring
  // either back at the next opening.
  await trackers.deleteItem('咖啡');
  const later = await openTrackers(await device.reopen());
  expect(kept(later.trackers)).toEqual([['身高', '跑步'], 2]);
  await device.dispose();
});

/**
 * Replaces the whole content with text that is no SQLite file.
 */
const damage = (name: string) => (device: TestDevice) =>
  writeFile(join(device.dataFolder, name), 'x'.repeat(9_000));

// Each case ends with the number of records and the items with their colors. Without the item
// file, 咖啡 falls back to color 4 of its record and 身高 is gone, as it has no records. Without the
// records, 跑步 is gone instead. The item that cannot be read still appears, with color 0 instead of
// its own 9.
test.each([
  ['records', 'gone', (device: TestDevice) => device.databases.remove('records.db'), 0, '咖啡9 身高0'],
  ['records', 'damaged', damage('records.db'), 0, '咖啡9 身高0'],
  [
    'items',
    'gone',
    (device: TestDevice) => device.databases.remove('record_categories.db'),
    3,
    '咖啡4 跑步3',
  ],
  ['items', 'damaged', damage('record_categories.db'), 3, '咖啡4 跑步3'],
  [
    'items',
    'empty',
    (device: TestDevice) => truncate(join(device.dataFolder, 'record_categories.db')),
    3,
    '咖啡4 跑步3',
  ],
  [
    'one item',
    'not to be read',
    (device: TestDevice) =>
      writeFileOf(device, 'record_categories.db', 5, [
        "UPDATE record_categories SET is_star = 'x' WHERE id = 5",
      ]),
    3,
    '咖啡0 跑步3 身高0',
  ],
])('when of the older files %s are %s, the rest is there', async (_, __, harm, records, items) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { device, trackers } = await openOlderFiles(harm);
  const looks = trackers.categories.map(({ name, colorValue }) => `${name}${colorValue}`);
  // Sorted as plain texts, so the cases do not depend on the order in which the app lists items.
  expect([trackers.records.length, looks.sort().join(' ')]).toEqual([records, items]);
  await device.dispose();
});
