/*
 * Checks which of several holidays names a day, and that the ids of holiday days are unique and do
 * not depend on the range asked for.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { HolidayCalendar } from './holiday_calendar.ts';
import { type HolidayChanges, HolidayItem } from './holiday_item.ts';

const day = { type: 'solar', month: 5, day: 4, enable: true } as const;

test.each<[string, HolidayChanges[], string | undefined]>([
  ['the higher priority', [{ priority: 1 }, { priority: 2 }], '2'],
  ['the first of equals', [{ priority: 1 }, { priority: 1 }], '1'],
  ['a star before any priority', [{ priority: 9 }, { priority: 1, isStar: true }], '2'],
  ['only what is enabled', [{ priority: 9, enable: false }, {}], '2'],
  ['nothing', [{ enable: false }], undefined],
])('a day is named after %s', (_, holidays, name) => {
  // The name is the place in the list, so '2' means that the second holiday wins. The case's
  // values come after the shared ones and can switch enable off.
  const list = holidays.map((values, index) => new HolidayItem({ ...day, ...values, name: `${index + 1}` }));
  expect(new HolidayCalendar(list).mainHolidayOn(DateTime.wall(2025, 5, 4))?.name).toBe(name);
});

test('each day of a holiday has an id of its own, also the second one in a year', () => {
  const laba = new HolidayItem({ id: 7, type: 'lunar', month: 12, day: 8, enable: true });
  const calendar = new HolidayCalendar([laba]);
  const idsBetween = (first: DateTime, last: DateTime) =>
    calendar.holidaysBetween(first, last).map(({ id }) => id);
  // 2023 has no day of its own: the 8th of the 12th lunar month falls on 2022-12-30 and next on
  // 2024-01-18.
  expect(idsBetween(DateTime.wall(2021), DateTime.wall(2024, 1, 18))).toEqual([
    'holiday_7_2021',
    'holiday_7_2022',
    'holiday_7_2022_2',
    'holiday_7_2024',
  ]);
  // The range leaves out 2022-01-10, yet 12-30 keeps its "_2", since days are numbered over the
  // whole year before the range is cut.
  expect(idsBetween(DateTime.wall(2022, 1, 11), DateTime.wall(2022, 12, 30))).toEqual(['holiday_7_2022_2']);
});
