/*
 * Checks which option the digits typed so far lead to. The times are passed in as plain numbers,
 * so a pause needs no waiting.
 */
import { expect, test } from 'vitest';
import { TypedOption } from './typed_option.ts';

const numbers = (first: number, last: number, unit: string) =>
  Array.from({ length: last - first + 1 }, (_, index) => `${first + index}${unit}`);

// In 212, no month is 21, so the 1 begins a new number and the last 2 makes it 12.
test.each([
  ['a year, digit by digit', numbers(1900, 2100, '年'), '1987', ['1900年', '1900年', '1980年', '1987年']],
  ['a lunar year', ['甲申 (1944)', '乙酉 (1945)'], '1945', [...Array(3).fill('甲申 (1944)'), '乙酉 (1945)']],
  ['a day before those that begin with it', numbers(1, 31, '日'), '12', ['1日', '12日']],
  ['a second day after the first', numbers(1, 31, '日'), '45', ['4日', '5日']],
  ['minutes with a nought', numbers(0, 59, ''), '05', ['0', '5']],
  ['a lunar month', ['正月', '二月', '闰二月', '腊月'], '212', ['二月', '正月', '腊月']],
  ['a lunar day', ['初一 周六', '初三 周一', '廿三 周日'], '323', ['初三 周一', '廿三 周日', '廿三 周日']],
  ['nothing where there are no numbers', ['上午', '下午'], '2', [undefined]],
])('typing finds %s', (_, options, digits, expected) => {
  const typed = new TypedOption();
  // Digits 300 ms apart count as one number. A null becomes place -1, which reads as undefined.
  const found = [...digits].map((digit, index) => options[typed.find(options, digit, index * 300) ?? -1]);
  expect(found).toEqual(expected);
});

test('a pause begins a new number', () => {
  const typed = new TypedOption();
  const days = numbers(1, 31, '日');
  // After 1,500 ms the 2 stands alone and finds 2日 at place 1, not 12日 at place 11.
  expect([typed.find(days, '1', 0), typed.find(days, '2', 1_500)]).toEqual([0, 1]);
});
