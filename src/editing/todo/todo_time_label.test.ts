import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { noItemDates } from '../../form_parts/date_section/item_dates.ts';
import { todoTimeLabel } from './todo_time_label.ts';

const sunday = DateTime.wall(2027, 1, 10);

// Three days on is Wednesday 13 January, one week ahead, hence 下周三. Eight days on is two weeks
// ahead, so the plain date is given.
test.each([
  [0, '今天'],
  [2, '后天'],
  [3, '下周三'],
  [-4, '周三'],
  [-11, '上周三'],
  [8, '1月18日'],
])('%i days after a Sunday is %s', (days, expected) => {
  expect(todoTimeLabel({ ...noItemDates, start: sunday.addDays(days), allDay: true }, sunday)).toBe(expected);
});

test('a time follows the day, also a lunar one', () => {
  const start = DateTime.wall(2027, 12, 5, 9, 5);
  expect(todoTimeLabel({ ...noItemDates, start }, sunday)).toBe('12月5日 09:05');
  const specialData = new SpecialDateData({ isLunar: true });
  expect(todoTimeLabel({ ...noItemDates, start, specialData }, sunday)).toBe('农历冬月初八 09:05');
});
