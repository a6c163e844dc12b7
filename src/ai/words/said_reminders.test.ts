import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { readReminders } from './said_reminders.ts';

test.each([
  ['给评审会设置提前15分钟提醒', [15]],
  ['提前两个小时和提前半小时提醒', [120, 30]],
  ['提前一天晚上8点提醒我', [1080]],
  ['当天早上8点提醒我', [360]],
  ['准时提醒就行', [0]],
  ['取消评审会的提醒', []],
  ['把评审会的提醒删掉', []],
  ['周末不用叫我起床', []],
  ['别忘了提前5分钟提醒我', [5]],
  ['提前两周提醒我', [20160]],
  ['提前一个月提醒我', [43200]],
  ['提前一会儿提醒我', undefined],
  ['提前几天提醒我', undefined],
])('%s: so many minutes before two in the afternoon', (text, expected) => {
  const said = readReminders(text, { start: DateTime.wall(2027, 1, 7, 14), allDay: false });
  expect(said?.map(({ trigger }) => trigger.offset / microsPerMinute)).toEqual(expected);
});
