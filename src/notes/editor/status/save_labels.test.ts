/*
 * Checks both labels at the points where their wording changes, reading a time from a test
 * device's clock and adding seconds to it instead of waiting.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../../host/testing/test_device.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { noteTime } from '../../store/note.ts';
import { lastEditedLabel, saveStateLabel } from './save_labels.ts';

async function noteSavedAt(hour: number, minute: number) {
  // The device is disposed of when the function returns, so the time is taken from its clock
  // before that.
  await using device = await createTestDevice({ now: DateTime.wall(2024, 3, 5, hour, minute) });
  return noteTime(device.clock.instant);
}

test.each([
  [9.99, '刚刚保存'],
  [10, '10秒前保存'],
  [60, '1分钟前保存'],
  [3_599, '59分钟前保存'],
  [3_600, '1小时前保存'],
  [86_400, '3月5日 09:07'],
])('after %d seconds: %s', async (seconds, label) => {
  // At 86,400 seconds the label names 5 March, the day of saving, though it is read on 6 March.
  const savedAt = await noteSavedAt(9, 7);
  expect(saveStateLabel(savedAt, savedAt.instant + seconds * 1_000)).toBe(label);
});

test('what was never saved says so', async () => {
  expect([saveStateLabel(null, 0), lastEditedLabel(null)]).toEqual(['未保存', '尚未保存']);
  expect(lastEditedLabel(await noteSavedAt(9, 7))).toBe('上次编辑：2024年3月5日 09:07');
});
