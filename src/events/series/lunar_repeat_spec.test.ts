import { expect, test } from 'vitest';
import { at } from './fixtures/series.ts';
import { lunarRepeatSpec } from './lunar_repeat_spec.ts';

test('a form with lunar dates gives those of its start, unless the user chose others', () => {
  const choice = {
    hasDate: true,
    isLunar: true,
    lunarYear: null,
    lunarMonth: null,
    lunarDay: 30,
    isLeapMonth: true,
    endLeapMonth: false,
    repeatEndLeapMonth: false,
  };
  // The 29th and last day of the second sixth month.
  const start = at('2025-08-22');
  const expected = { isLunar: true, isLeapMonth: true, originYear: 2025, lunarMonth: 6, lunarDay: 30 };
  expect(lunarRepeatSpec(choice, start)).toMatchObject(expected);
  expect(lunarRepeatSpec({ ...choice, isLunar: false }, start)).toBeNull();
});
