/*
 * Runs the record manager on a test device and checks its memory, its database file and the log of
 * what it queued and counted. Each test begins with a new device, and restart() loads a second
 * manager from the same files, which shows what was really stored. Where a state cannot be reached
 * through the manager, a test writes to records.db with SQL and then restarts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { openTrackers, type TestTrackers } from './fixtures/test_trackers.ts';
import { recordTimeOf, TrackerRecord } from './tracker_record.ts';

let device: TestDevice;
let open: TestTrackers;

beforeEach(async () => {
  device = await createTestDevice();
  open = await openTrackers(device);
});
afterEach(() => device.dispose());

/**
 * Assigns both variables anew, so a `trackers` taken from `open` earlier still belongs to the
 * manager before the restart. Read `open.trackers` afterwards.
 */
async function restart(): Promise<void> {
  device = await device.reopen();
  open = await openTrackers(device);
}

const record = (name: string, day = 1, value = '') =>
  new TrackerRecord({ name, value, ...recordTimeOf(DateTime.wall(2026, 3, day, 8)) });

test('a record and its new item are there again as they were', async () => {
  const fields = { type: '晨跑', desc: '江边', unit: '公里', todoOccurrenceKey: 'todo:a:20260301' };
  // The name has a wide space in front, a zero-width space inside, a double blank and one at the
  // end. It is stored as 晨跑 一, the name by which the item is found below.
  await open.trackers.createRecord(record('\u3000晨\u200b跑  一 ', 1, '5.0').copyWith(fields));
  const look = { isStar: true, iconCodePoint: 0xe1dc, colorValue: 0xff00897b, isCheckIn: true } as const;
  await open.trackers.changeCategory('晨跑 一', item =>
    item.copyWith({ ...look, quickCheckInBehavior: 'prompt', tag: '健康', tagUuid: 't', groupUuid: 'g' }),
  );
  const { categories, records } = open.trackers;
  expect(records).toMatchObject([{ id: '1', name: '晨跑 一', value: '5.0', ...fields }]);
  await restart();
  expect([open.trackers.categories, open.trackers.records]).toEqual([categories, records]);
});

test('a batch is stored whole or not at all, its items too', async () => {
  const { trackers, log } = open;
  // Three records with two names make two items, and the batch is counted once, not once for each
  // record.
  await trackers.createRecords([record('喝水', 1), record('喝水', 3), record('早睡', 2)]);
  expect(log.filter(entry => entry.startsWith('usage'))).toEqual(['usage create_record']);
  // The second name is empty once its blanks are dropped. That rejects the whole batch, so 夜宵,
  // which came before it, must not stay either.
  await expect(trackers.createRecords([record('夜宵'), record('\u200b ')])).rejects.toThrow('empty');
  const file = await device.openFile('records.db');
  // Only inserts into the table of items fail now. The record of 夜宵 needs a new item, so its own
  // row has to be rolled back along with it.
  await file.execute(
    "CREATE TRIGGER full BEFORE INSERT ON record_categories BEGIN SELECT raise(ABORT, 'full'); END",
  );
  vi.spyOn(console, 'error').mockReturnValue();
  await expect(trackers.createRecord(record('夜宵'))).rejects.toThrow('full');
  expect(trackers.hasRecordsOrCategory('夜宵')).toBe(false);
  await restart();
  expect(open.trackers.records).toHaveLength(3);
  expect(open.trackers.categoriesInDisplayOrder.map(({ name }) => name)).toEqual(['喝水', '早睡']);
  expect(open.trackers.recordsOfName('喝水').map(({ day }) => day)).toEqual([3, 1]);
});

test('each change is made on what is stored then', async () => {
  const { trackers } = open;
  const { id } = await trackers.createRecord(record('体重', 1, '70'));
  // Nobody waits between these four, yet each callback gets the result of the one before. The
  // second sees the value 71 and keeps it, and the star is flipped twice and ends as false. Had
  // all begun from one snapshot, the star would end as true.
  await Promise.all([
    trackers.updateRecord(id, stored => stored.copyWith({ value: '71' })),
    trackers.updateRecord(id, stored => stored.copyWith({ desc: '早', name: '体重 ' })),
    trackers.changeCategory('体重', item => item.copyWith({ isStar: !item.isStar })),
    trackers.changeCategory('体重', item => item.copyWith({ isStar: !item.isStar, colorValue: 7 })),
  ]);
  expect(trackers.findRecordById(id)).toMatchObject({ value: '71', desc: '早', name: '体重' });
  expect(trackers.categoryByName('体重')).toMatchObject({ isStar: false, colorValue: 7 });
  await trackers.deleteRecord(id);
  // A change to a deleted record gives null and does not bring the record back.
  expect(await trackers.updateRecord(id, stored => stored.copyWith({ value: '72' }))).toBeNull();
});

test('a deleted item takes its records along, and a new one of its name begins anew', async () => {
  const { trackers, log } = open;
  const first = await trackers.createRecords([record('咖啡', 1), record('咖啡', 2), record('跑步')]);
  // Empties the array in place, since the manager goes on writing to this same one.
  log.length = 0;
  await trackers.deleteItem('咖啡');
  // Each record has a deletion of its own in the queue, and the item follows after its records.
  expect(log.filter(entry => entry.startsWith('queue'))).toEqual([
    'queue record delete 咖啡',
    'queue record delete 咖啡',
    'queue recordCategory delete 咖啡',
  ]);
  const again = await trackers.createRecord(record('咖啡', 3, '20'));
  expect(first.map(({ id }) => id)).not.toContain(again.id);
  await restart();
  expect(open.trackers.recordsOfName('咖啡')).toEqual([again]);
  expect(open.trackers.records).toHaveLength(2);
});

test('items whose names differ by a blank are one, and lose no record and no switch', async () => {
  await open.trackers.createRecords([record('读书', 1), record('读书', 2)]);
  const file = await device.openFile('records.db');
  // SQL is needed here because the manager would drop the blank. To the UNIQUE column 读书 and the
  // same name with a blank are two texts, so both rows can exist. After the restart they count as
  // one item, with the star and the lock of the second row.
  await file.batch([
    { sql: "INSERT INTO record_categories (name, is_star, is_lock) VALUES ('读书 ', 1, 1)" },
    { sql: "UPDATE records SET name = '读书 ' WHERE day = 2" },
  ]);
  await restart();
  const { trackers } = open;
  expect(trackers.categories).toMatchObject([{ name: '读书', isStar: true, isLock: true }]);
  expect(trackers.recordsOfName(' 读书')).toHaveLength(2);
  // Turning off the star must reach both rows, or it would return from the other one at the next
  // start. The lock stays.
  await trackers.changeCategory('读书', item => item.copyWith({ isStar: false }));
  expect(trackers.categoryByName('读书')).toMatchObject({ isStar: false, isLock: true });
  await restart();
  expect(open.trackers.categoryByName('读书').isStar).toBe(false);
  // Both rows have to go, as one left behind would bring the item back after the restart.
  await open.trackers.deleteItem('读书');
  await restart();
  expect([open.trackers.categories, open.trackers.records]).toEqual([[], []]);
});

test('tags are made once and followed by name; a deleted one leaves the item', async () => {
  const { trackers, tags } = open;
  await trackers.createRecords([record('跑步'), record('游泳'), record('体重')]);
  // Both calls ask for the same missing tag at once. The blanks are trimmed and one group is made
  // for the two.
  await Promise.all(['跑步', '游泳'].map(name => trackers.setCategoryTag(name, ' 健康 ')));
  // This item carries the tag as text without a uuid, so its name comes from the text until a
  // rename gives it the uuid.
  await trackers.changeCategory('体重', item => item.copyWith({ tag: '健康' }));
  const shown = () => trackers.categories.map(item => trackers.tagNameOf(item));
  expect([tags.groups.length, shown()]).toEqual([1, ['健康', '健康', '健康']]);
  await expect(trackers.setCategoryTag('跑步', 'x'.repeat(81))).rejects.toThrow('1–80');

  await tags.createGroup('学习', 0xff2196f3);
  // 学习 exists as a tag although no item has it, and a rename onto a name in use is refused.
  expect(await trackers.renameOrDeleteTag('健康', '学习')).toBe(false);
  expect(await trackers.renameOrDeleteTag('健康', '身体')).toBe(true);
  expect(shown()).toEqual(['身体', '身体', '身体']);
  expect(await trackers.renameOrDeleteTag('身体', '')).toBe(true);
  expect([shown(), trackers.records.length]).toEqual([['', '', ''], 3]);
});

test('items move into groups that are still there', async () => {
  const { trackers, groups, log } = open;
  await trackers.createRecords([record('跑步'), record('游泳')]);
  const uuid = await groups.createGroup('周末', 0xff2196f3);
  // No item is called 没有. It is passed over and not created, so the list below has two entries.
  await trackers.moveCategoriesToGroup(['跑步', '没有'], uuid);
  expect(trackers.categories.map(({ groupUuid }) => groupUuid)).toEqual([uuid, '']);
  log.length = 0;
  // The item is in this group already, so nothing is queued or counted.
  await trackers.moveCategoriesToGroup(['跑步'], uuid);
  expect(log).toEqual([]);
  await groups.deleteGroup(uuid);
  await expect(trackers.moveCategoriesToGroup(['游泳'], uuid)).rejects.toThrow('分组已删除');
});
