/*
 * Checks first which of several stored items gives the merged one its id, one criterion at a time,
 * and then how the fields of all of them come together.
 */
import { expect, test } from 'vitest';
import { mergeCategories } from './merge_categories.ts';
import { RecordCategory, type RecordCategoryFields } from './record_category.ts';
import { TrackerRecord } from './tracker_record.ts';

/**
 * The default name ends with a blank on purpose: an item with the clean name would be chosen
 * before the other criteria are looked at.
 */
const item = (fields: Partial<RecordCategoryFields>) => new RecordCategory({ name: '读书 ', ...fields });
const record = (name: string, day: number) => new TrackerRecord({ name, year: 2026, month: 3, day });

// Each case gives the fields of the loser, those of the winner, and the records, newest first.
// Fields left out are equal in both, so the criteria before the one in question end in a tie.
test.each([
  ['the one with more records', { name: '读书 ' }, { name: '读书  ' }, [record('读书  ', 1)]],
  ['the one whose newest record is newer', {}, { name: ' 读书' }, [record(' 读书', 2), record('读书 ', 1)]],
  ['the first by name', { name: '读书 ' }, { name: ' 读书' }, []],
  ['the one that the cloud has', {}, { remoteId: '7' }, []],
  ['the one that was changed last', { updatedAt: 1 }, { updatedAt: 2 }, []],
  ['the one that was sent last', { syncedAt: 1 }, { syncedAt: 2 }, []],
  [
    'the one with the clean name, whatever else holds',
    { remoteId: '7' },
    { name: '读书' },
    [record('读书 ', 1)],
  ],
])('of several stored items %s stands for all', (_, other, best, records) => {
  // The winner is '2' in either order, so its place in the list does not decide.
  const stored = [item({ ...other, id: '1' }), item({ ...best, id: '2' })];
  expect(mergeCategories('读书', stored, records)).toMatchObject({ id: '2', name: '读书' });
  expect(mergeCategories('读书', stored.toReversed(), records).id).toBe('2');
});

test('the merged item has what any of them says, the newer word where they differ', () => {
  // This one gives the id, as it has the clean name, though the other was changed later.
  const older = item({ id: '1', name: '读书', updatedAt: 10, isStar: true, iconCodePoint: 5, colorValue: 5 });
  const newer = item({ id: '2', updatedAt: 20, isLock: true, iconCodePoint: 6, syncedAt: 9 });
  const tagged = older.copyWith({
    tag: '学习',
    tagUuid: 'a',
    tagUpdatedAt: 8,
    quickCheckInBehavior: 'direct',
  });
  const grouped = newer.copyWith({
    tag: '旧',
    tagUuid: 'b',
    tagUpdatedAt: 7,
    groupUuid: 'g',
    groupUpdatedAt: 1,
  });
  const merged = mergeCategories('读书', [tagged, grouped], []);
  // Icon 6 is the newer word, while color 5 comes from the older item because the newer names
  // none. The tag goes by its own time, 8 against 7, and not by that of the item. The behavior
  // 'direct' does not count as long as no item is for checking in.
  expect(merged).toMatchObject({
    ...{ id: '1', isStar: true, isLock: true, iconCodePoint: 6, colorValue: 5, updatedAt: 20, syncedAt: 9 },
    ...{ tag: '学习', tagUuid: 'a', groupUuid: 'g', isCheckIn: false, quickCheckInBehavior: 'auto' },
  });
  const checkedIn = mergeCategories('读书', [tagged, grouped.copyWith({ isCheckIn: true })], []);
  expect(checkedIn).toMatchObject({ isCheckIn: true, quickCheckInBehavior: 'direct' });
});
