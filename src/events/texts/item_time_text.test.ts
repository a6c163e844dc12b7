/*
 * Checks the one-line date label against the exact text, which also names each case. The current
 * year is passed in as 2026, so the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { editorDateLabel } from './item_time_text.ts';

const at = DateTime.wall;

test.each([
  ['3月5日 周四 09:00 - 10:30', at(2026, 3, 5, 9), at(2026, 3, 5, 10, 30)],
  ['3月5日 周四 09:00', at(2026, 3, 5, 9), at(2026, 3, 5, 9)],
  ['2027年3月5日 周五 09:00', at(2027, 3, 5, 9), null],
  ['3月5日 周四 22:00 - 3月6日 周五 02:00', at(2026, 3, 5, 22), at(2026, 3, 6, 2)],
  ['2026年12月31日 周四 22:00 - 2027年1月1日 周五 02:00', at(2026, 12, 31, 22), at(2027, 1, 1, 2)],
])('%s', (text, start, end) => {
  expect(editorDateLabel({ start, end, allDay: false }, { currentYear: 2026 })).toBe(text);
});

// The leap sixth month is marked with 闰, and a day in 2200 falls back to the solar date.
test.each([
  ['3月5日 周四', at(2026, 3, 5), at(2026, 3, 5), false],
  ['3月1日 周日 - 3月3日 周二', at(2026, 3, 1), at(2026, 3, 3), false],
  ['农历2025年闰六月初一 周五', at(2025, 7, 25), null, true],
  ['2200年1月1日 周三', at(2200), null, true],
])('%s, all day', (text, start, end, isLunar) => {
  expect(editorDateLabel({ start, end, allDay: true }, { currentYear: 2026, isLunar })).toBe(text);
});
