import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { nearDateText } from './date_texts.ts';

// Within a year the limit is 365 - 62 = 303 days: 1 September is 240 days from 4 January and needs
// no year, 31 December is 361 and does.
test.each([
  ['2027-01-04', '2026-12-31', '12月31日'],
  ['2027-01-04', '2027-12-31', '2027年12月31日'],
  ['2027-01-04', '2027-09-01', '9月1日'],
  ['2027-01-04', '2026-09-01', '2026年9月1日'],
  ['2026-12-28', '2027-01-05', '1月5日'],
  ['2026-12-28', '2026-01-05', '2026年1月5日'],
])('on %s, %s is called %s', (today, date, text) => {
  const [from, to] = [today, date].map(day => DateTime.parse(day));
  expect(from && to && nearDateText(to, from)).toBe(text);
});
