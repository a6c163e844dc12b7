/*
 * Checks how a recurrence rule passes through storage: what is written, which stored values are
 * repaired on reading and which throw. One nearly full rule serves the first and the last test.
 * The two tables go through fromJson, with each row laid over a valid frequency, so a row holds
 * only the values it is about.
 */
import { expect, test } from 'vitest';
import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from './recurrence_rule.ts';

/**
 * Leaves out skipAdjustedWorkdays, so the written form below also shows its default of false.
 */
const lastFridays = new RecurrenceRule({
  frequency: 'yearly',
  interval: 2,
  byWeekdays: ['mo', 'su'],
  weekStart: 'su',
  monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' },
  byMonths: ['jan', 'dec'],
  until: DateTime.wall(2027, 3, 1, 18),
  count: 5,
  dateFilter: 'legalHoliday',
  skipHolidays: true,
});

test('a rule is stored with indexes and comes back the same', () => {
  const json = lastFridays.toJson();
  // The numbers are positions in the enumerations, counted from 0: Friday is 4 and December 11.
  // Reordering an enumeration would change what stored rules mean.
  expect(json).toEqual({
    frequency: 3,
    interval: 2,
    byWeekdays: [0, 6],
    weekStart: 6,
    monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 4 },
    byMonths: [0, 11],
    until: '2027-03-01T18:00:00.000',
    count: 5,
    dateFilter: 1,
    skipHolidays: true,
    skipAdjustedWorkdays: false,
  });
  expect(RecurrenceRule.fromJson(json)).toEqual(lastFridays);
});

// In the mixed list of days '15' is parsed and merges with 15, while 40, 'x' and 0 drop out. Where
// no day is left, the whole monthly rule becomes null.
test.each([
  [
    { interval: 0, count: 0 },
    { interval: 1, count: null },
  ],
  [
    { interval: -2, count: -1 },
    { interval: 1, count: null },
  ],
  [
    { byWeekdays: [0, 0, 2], until: '' },
    { byWeekdays: ['mo', 'we'], until: null },
  ],
  [
    { monthlyType: { type: 'MonthlyDay', days: [31, '15', 40, 15, -1, 'x', 0] } },
    { monthlyType: { type: 'MonthlyDay', days: [31, 15, -1] } },
  ],
  [{ monthlyType: { type: 'MonthlyDay', days: [0, 40] } }, { monthlyType: null }],
  [{ monthlyType: { type: 'MonthlyWeekday', weekNumber: 1, weekday: 7 } }, { monthlyType: null }],
  [{ dateFilter: 'legalHoliday' }, { dateFilter: 'legalHoliday' }],
  [
    { dateFilter: 7, skipHolidays: 1 },
    { dateFilter: null, skipHolidays: false },
  ],
])('%j is read as %j', (json, fields) => {
  expect(RecurrenceRule.fromJson({ frequency: 2, ...json })).toMatchObject(fields);
});

test.each([
  [{ frequency: 'daily' }, TypeError],
  [{ frequency: 4 }, RangeError],
  [{ count: '3' }, TypeError],
  [{ byWeekdays: 1 }, TypeError],
  [{ byMonths: [12] }, RangeError],
  [{ monthlyType: { type: 'MonthlyWeekday', weekday: 1 } }, TypeError],
  [{ until: 20270301 }, TypeError],
  [{ until: 'next year' }, FormatError],
])('%j is refused', (json, error) => {
  expect(() => RecurrenceRule.fromJson({ frequency: 2, ...json })).toThrow(error);
});

test('a copy keeps what is undefined and clears what is null', () => {
  const copy = lastFridays.copyWith({ until: null, count: undefined, dateFilter: null });
  expect(copy).toEqual(new RecurrenceRule({ ...lastFridays, until: null, dateFilter: null }));
  // The constructor turns a missing count into null, so 5 shows that copyWith had put the old
  // value back before calling it.
  expect(copy.count).toBe(5);
});
