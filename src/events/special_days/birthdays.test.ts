/*
 * Checks ages, next birthdays and the birthday list against fixed days, with cases around 29
 * February, leap months and the lunar New Year. `computeAge` is tested alone first, then through
 * `buildBirthdayEntry`, which takes the ages on the next birthday, and the later tests add
 * cancelled years and series split in two. The last split is made by `changeOccurrence`, so that
 * test also depends on how it dates the new part.
 */
import { expect, test } from 'vitest';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { changeOccurrence } from '../series/change_occurrence.ts';
import { seriesContext } from '../series/fixtures/series.ts';
import { birthDate, buildBirthdayEntries, buildBirthdayEntry, computeAge } from './birthdays.ts';
import { day, specialEvent } from './fixtures/special_event.ts';

const solar = { isLunar: false, isLeapMonth: false };
const lunar = { isLunar: true, isLeapMonth: false };

// In a common year a birthday on 29 February falls on 1 March, so 2025-02-28 gives 2025 - 2000 - 1
// = 24. 虚岁 goes by lunar years: 2000-01-15 still belongs to 1999, which makes 2000 - 1999 + 1 = 2
// on 2000-03-01. For lunar births both ages use the lunar year of the day, 2024 on 2025-01-27:
// 2024 - 1990 - 1 = 33, and 35.
test.each([
  ['29 February, on the last day before', { year: 2000, month: 2, day: 29, ...solar }, '2025-02-28', 24, 26],
  ['29 February, on 1 March', { year: 2000, month: 2, day: 29, ...solar }, '2025-03-01', 25, 26],
  ['before the lunar New Year', { year: 2000, month: 1, day: 15, ...solar }, '2000-03-01', 0, 2],
  // The twelfth month of 2024 has 29 days, the last of them on 28 January 2025.
  ['lunar, the day before', { year: 1990, month: 12, day: 30, ...lunar }, '2025-01-27', 33, 35],
  ['lunar, in a short month', { year: 1990, month: 12, day: 30, ...lunar }, '2025-01-28', 34, 35],
  [
    'lunar, in a leap month',
    { year: 1987, month: 6, day: 1, isLunar: true, isLeapMonth: true },
    '2025-07-24',
    37,
    39,
  ],
])('ages of somebody born on %s', (_, birth, today, zhouSui, xuSui) => {
  expect(computeAge(birth, day(today))).toEqual({ zhouSui, xuSui });
});

// The ages belong to the next birthday, not to `today`: 2025-01-15 is still in lunar 2024, yet 虚岁
// is 26, as on 2025-03-01. The lunar case lands on the last day of lunar 2025, so 周岁 is 2025 -
// 1990 = 35 although the date is in 2026. The years 1899 and 2030 do not count as known and give 0
// for both ages.
test.each([
  [
    '29 February',
    specialEvent('birthday', '2000-02-29', { originYear: 2000 }),
    '2025-01-15',
    '2025-03-01 25 26',
  ],
  // After the lunar New Year the next 虚岁 is the present one.
  [
    'a day still ahead',
    specialEvent('birthday', '1990-06-01', { originYear: 1990 }),
    '2025-05-31',
    '2025-06-01 35 36',
  ],
  [
    'the day itself',
    specialEvent('birthday', '1990-06-01', { originYear: 1990 }),
    '2025-06-01',
    '2025-06-01 35 36',
  ],
  [
    'a time of birth',
    specialEvent('birthday', '1990-06-01T08:30', { originYear: 1990 }),
    '2025-06-02',
    '2026-06-01 36 37',
  ],
  [
    'a lunar date',
    specialEvent('birthday', '1991-02-14', { isLunar: true, originYear: 1990, lunarMonth: 12, lunarDay: 30 }),
    '2025-01-29',
    '2026-02-16 35 36',
  ],
  [
    'a year too early',
    specialEvent('birthday', '2024-06-01', { originYear: 1899 }),
    '2025-05-31',
    '2025-06-01 0 0',
  ],
  [
    'a year to come',
    specialEvent('birthday', '2024-06-01', { originYear: 2030 }),
    '2025-05-31',
    '2025-06-01 0 0',
  ],
  [
    'a birth still ahead',
    specialEvent('birthday', '2025-09-01', { originYear: 2025 }),
    '2025-05-31',
    '2025-09-01 0 1',
  ],
])('the next birthday, with %s', (_, item, today, expected) => {
  const entry = buildBirthdayEntry(item, day(today));
  expect(`${entry?.nextDate.formatDateKey()} ${entry?.zhouSui} ${entry?.xuSui}`).toBe(expected);
});

test('the day of birth needs a year that can be true', () => {
  const born = (originYear: number) =>
    birthDate(specialEvent('birthday', '2024-02-29', { originYear }), day('2025-01-01'));
  // 1999 had no 29 February, and a day of birth is not moved to 1 March as a return is. 2030 is
  // after `today`, and 0 means no year.
  expect([2000, 1999, 2030, 0].map(year => born(year)?.formatDateKey())).toEqual([
    '2000-02-29',
    undefined,
    undefined,
    undefined,
  ]);
});

test('birthdays are listed by what comes next', () => {
  const items = [
    specialEvent('birthday', '2024-05-30', {}, { title: 'over' }),
    specialEvent('birthday', '2024-05-31', {}, { title: 'today' }),
    specialEvent('countdown', '2024-06-01', {}, { title: 'no birthday' }),
  ];
  const entries = buildBirthdayEntries(items, day('2025-05-31'));
  // `over` was yesterday, so its next date is 2026-05-30, 364 days ahead.
  expect(entries.map(({ item, daysLeft }) => `${item.title} ${daysLeft}`)).toEqual(['today 0', 'over 364']);
});

test('years that were cancelled and those after the end are left out', () => {
  const birthday = (rule: Partial<RecurrenceRule>) =>
    specialEvent(
      'birthday',
      '1990-06-01',
      { originYear: 1990 },
      {
        recurrence: new RecurrenceRule({ frequency: 'yearly', ...rule }),
        exDates: [day('2025-06-01'), day('2026-06-01')],
      },
    );
  const next = (rule: Partial<RecurrenceRule>) =>
    buildBirthdayEntry(birthday(rule), day('2025-05-31'))?.nextDate.formatDateKey();
  expect(next({})).toBe('2027-06-01');
  expect(next({ until: day('2027-05-31') })).toBeUndefined();
  // Cancelled years use up the count: 37 birthdays from 1990 on end with 2026, and that one is
  // cancelled.
  expect(next({ count: 37 })).toBeUndefined();
});

test('a birthday that was changed from a later year on is listed once', () => {
  const rule = new RecurrenceRule({ frequency: 'yearly' });
  const items = [
    specialEvent(
      'birthday',
      '1990-06-01',
      { originYear: 1990 },
      {
        title: 'until',
        recurrence: rule.copyWith({ until: day('2026-05-31') }),
      },
    ),
    specialEvent('birthday', '2026-06-03', { originYear: 1990 }, { title: 'then', recurrence: rule }),
  ];
  const listed = (today: string) => buildBirthdayEntries(items, day(today)).map(({ item }) => item.title);
  // On 2025-05-31 the first part still has 2025-06-01 ahead and is listed alone. On 2025-06-02 its
  // next date would be 2026-06-01, past its end, so the second part takes over.
  expect([listed('2025-05-31'), listed('2025-06-02')]).toEqual([['until'], ['then']]);
  // Where the first part ends a year earlier, there is still one grandmother.
  const [until, then] = items as [CalendarEvent, CalendarEvent];
  // The first part now has its last birthday on 2024-06-01 and the second begins in 2027. The
  // years between them must not lead to two entries.
  const earlier = until.copyWith({ id: 'a', recurrence: rule.copyWith({ until: day('2025-05-31') }) });
  const apart = [earlier, then.copyWith({ id: 'a~0123456789ab', start: day('2027-06-03') })];
  expect(buildBirthdayEntries(apart, day('2024-03-01')).map(({ item }) => item.id)).toEqual(['a']);

  const leapDay = specialEvent('birthday', '2000-02-29', { originYear: 2000 }, { recurrence: rule });
  // The split is on 2027-03-01, the day on which this birthday falls in a common year.
  const { series, added } = changeOccurrence(seriesContext, {
    ...{ series: leapDay, date: day('2027-03-01'), scope: 'future' },
    edit: event => event.copyWith({ title: 'then' }),
  });
  // Without an added part the list is empty, so a split that failed shows up in the expectation
  // below. `trim` drops the space left by the first part's empty title.
  const next = (today: string) =>
    buildBirthdayEntries(added ? [series, added] : [], day(today)).map(({ item, nextDate }) =>
      `${item.title} ${nextDate.formatDateKey()}`.trim(),
    );
  // The new part starts on 1 March 2027 but has to remember the 29th: its next return is
  // 2028-02-29, not 2028-03-01.
  expect([next('2025-05-31'), next('2027-01-01'), next('2027-12-31')]).toEqual([
    ['2026-03-01'],
    ['then 2027-03-01'],
    ['then 2028-02-29'],
  ]);
});
