/*
 * Checks how the data of a special date is read leniently, written compactly and recalculated for
 * a single occurrence. Reading and writing are compared with plain objects, and the origin year is
 * asked about under different current years. The lunar cases use real calendar dates, since the
 * conversion itself runs here.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from './special_date_data.ts';

const nothing = new SpecialDateData({});

// The year 1850 appears twice because the lower limit of 1901 holds for birthdays alone: there it
// becomes 0, while an anniversary keeps it.
test.each([
  [{}, {}],
  [{ type: 7 }, {}],
  [{ type: 'x', isLeapMonth: 'true' }, {}],
  [
    { type: '2', originYear: '1990', isLunar: 1 },
    { type: 'birthday', originYear: 1990, isLunar: true },
  ],
  [{ type: 2, originYear: 1850 }, { type: 'birthday' }],
  [
    { type: 1, originYear: 1850, anniversary: '{"annual":false}', coverPresetKey: 3 },
    { type: 'anniversary', originYear: 1850, anniversary: { annual: false }, coverPresetKey: '3' },
  ],
])('%j is read as %j', (json, fields) => {
  // Object.assign writes past the constructor, so the expected fields are not normalised
  // themselves. The empty copyWith gives it a fresh object, which leaves the shared one unchanged.
  expect(SpecialDateData.fromJson(json)).toEqual(Object.assign(nothing.copyWith({}), fields));
});

test('a lunar month that is no number is refused', () => {
  expect(() => SpecialDateData.fromJson({ type: 2, lunarMonth: '5' })).toThrow(TypeError);
});

test('it is written with its eight settings, cover and milestones only when set', () => {
  const birthday = { type: 'birthday', isLunar: true, originYear: 1990, lunarMonth: 4 } as const;
  const json = new SpecialDateData(birthday).toJson();
  expect(json).toEqual({
    type: 2,
    isLunar: true,
    isLeapMonth: false,
    endLeapMonth: false,
    repeatEndLeapMonth: false,
    originYear: 1990,
    lunarMonth: 4,
    lunarDay: null,
  });
  const decorated = new SpecialDateData({
    ...birthday,
    coverPresetKey: 'sea',
    anniversary: { annual: true },
  });
  expect(decorated.toJson()).toEqual({ ...json, coverPresetKey: 'sea', anniversary: { annual: true } });
});

test('a device whose clock stands wrong takes no birth year away', () => {
  const birthday = SpecialDateData.fromJson({ type: 2, originYear: 1990 });
  // 1990 lies after 1970, so the year counts as unknown, yet the field keeps it and toJson still
  // writes it.
  expect(birthday.hasKnownOriginYear(1970)).toBe(false);
  expect(birthday.effectiveOriginYear(1970)).toBe(0);
  expect(SpecialDateData.fromJson(birthday.toJson()).effectiveOriginYear(2026)).toBe(1990);
});

test('an occurrence of a lunar day has its own lunar date', () => {
  // The 30th of the twelfth month; in 2025 that month has 29 days.
  const newYearsEve = new SpecialDateData({ isLunar: true, originYear: 2023, lunarMonth: 12, lunarDay: 30 });
  // This day still belongs to lunar year 2024, hence the origin year expected below. That year is
  // replaced only because the type is 'none'.
  const day = DateTime.wall(2025, 1, 28);
  expect(newYearsEve.forOccurrence(day, day)).toMatchObject({
    originYear: 2024,
    lunarMonth: 12,
    lunarDay: 29,
  });
  // 25 July 2025 is the first day of the leap sixth month.
  expect(newYearsEve.forOccurrence(DateTime.wall(2025, 7, 25), null)).toMatchObject({
    isLeapMonth: true,
    endLeapMonth: false,
    lunarMonth: 6,
    lunarDay: 1,
  });
  const solar = new SpecialDateData({ type: 'birthday' });
  expect(solar.forOccurrence(day, day)).toBe(solar);
});
