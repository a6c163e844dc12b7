/*
 * Checks the translation between tracker records and cloud rows, first there and back, then with
 * rows in the looser forms of other versions.
 */
import { expect, test } from 'vitest';
import { TrackerRecord } from '../data/tracker_record.ts';
import { recordFromCloud, recordToCloud } from './record_form.ts';

/**
 * The fixed id and updateTime come out as remoteId 7 and serverRevision 5.
 */
const read = (data: object, present: TrackerRecord | null = null) =>
  recordFromCloud({ id: '7', clientId: '1', userData: '', isDeleted: false, updateTime: 5, data }, present);

test('a record comes back as it went, with what a newer version has added', () => {
  const record = new TrackerRecord({
    ...{
      id: '3',
      name: '体重',
      type: '早',
      desc: '空腹',
      unit: 'kg',
      value: '61.5',
      year: 2025,
      month: 6,
      day: 18,
    },
    ...{ hour: 7, minute: 30, todoOccurrenceKey: 'todo:s:20250618', todoAutoCheckIn: true },
    ...{ updatedAt: 1_750_000_000_000, unknownCloudFields: { mood: '🙂' } },
  });
  const data = recordToCloud(record);
  expect(data).toMatchObject({ minute: 30, min: 30, todo_auto_check_in: 1, mood: '🙂' });
  expect(read(data, record)).toEqual(record.copyWith({ remoteId: '7', serverRevision: 5 }));
  expect(recordToCloud(record.copyWith({ todoOccurrenceKey: '' }))).not.toHaveProperty('todo_auto_check_in');
});

test('other versions wrote times and numbers in their own ways; one without a name is refused', () => {
  // Each pair is row fields and what they become: seconds grow to milliseconds, a zero updated_at
  // gives way to update_time, 7.9 is cut to 7.
  const rows: readonly [object, object][] = [
    [{ updated_at: 1_700_000_000 }, { updatedAt: 1_700_000_000_000 }],
    [{ updated_at: '0', update_time: 5 }, { updatedAt: 5_000 }],
    [
      { min: '45', hour: 7.9, value: 5 },
      { minute: 45, hour: 7, value: '5' },
    ],
    [{ name: '\u3000跑\u200b步 ' }, { name: '跑步' }],
  ];
  for (const [data, record] of rows) expect(read({ name: '跑步', ...data })).toMatchObject(record);
  // Nothing is left of this name once invisible characters and blanks are gone.
  expect(() => read({ name: '\u200b ' })).toThrow('没有名称');
  expect(() => read([])).toThrow('格式无效');
});
