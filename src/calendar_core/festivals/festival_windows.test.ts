/*
 * Checks the name and the solar flag at the edges of the travel windows and of the supported
 * years. In 2025 the window of 春节 ends with 元宵 on 02-12, so 02-13 must give null.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { festivalWindowOf } from './festival_windows.ts';

test.each([
  ['2025-01-01', '元旦', true],
  ['2025-12-30', '', true],
  ['2025-12-29', null],
  ['2025-01-28', '除夕', false],
  ['2025-01-29', '春节', false],
  ['2025-02-12', '元宵', false],
  ['2025-02-13', null],
  ['2025-04-04', '清明', true],
  ['2025-10-08', '', true],
  ['2020-10-01', '中秋·国庆', true],
  ['2101-10-01', '国庆', true],
  ['1899-10-01', null],
  ['2102-10-01', null],
])('%s: %s', (day, holiday, solar = true) => {
  const date = DateTime.parse(day);
  expect(date && festivalWindowOf(date)).toEqual(holiday === null ? null : { holiday, solar });
});
