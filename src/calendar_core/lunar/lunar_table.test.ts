/*
 * Compares the lunar months and solar terms built from the packed table with fixtures of published
 * days, year by year. Lengths and steps add up from one entry to the next, so one wrong value
 * would also shift what follows it. A few terms are checked to the minute as well, which the day
 * fixtures cannot show.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import publishedYears from './fixtures/lunar_years.tsv?raw';
import publishedTerms from './fixtures/solar_terms.tsv?raw';
import { LunarYear } from './lunar_year.ts';
import { solarTermsOfYear } from './solar_terms.ts';

test('every month from 1900 to 2100 begins on its published day', () => {
  const rows = rowsOf(publishedYears);
  // Both ends count: 2100 - 1900 + 1 = 201. Without this check an empty fixture would pass, as the
  // loop would never run.
  expect(rows).toHaveLength(201);
  for (const [year, first, leap, lengths] of rows) {
    const { months, leapMonth } = LunarYear.forYear(Number(year)) ?? {};
    expect([
      year,
      DateTime.ofEpochDay(months?.[0]?.firstDay ?? 0).formatDateKey(),
      String(leapMonth),
    ]).toEqual([year, first, leap]);
    // The year stands on both sides so that a failed comparison names it.
    expect([year, months?.map(month => month.dayCount).join(' ')]).toEqual([year, lengths]);
  }
});

test('every solar term from 1900 to 2100 begins on its published day', () => {
  const [[, ...names] = [], ...rows] = rowsOf(publishedTerms, 'year');
  expect(rows).toHaveLength(201);
  for (const [year, ...days] of rows) {
    const terms = solarTermsOfYear(Number(year));
    expect(terms.map(({ name, start }) => `${name} ${start.formatDateKey()}`)).toEqual(
      days.map((day, index) => `${names[index]} ${year}-${day}`),
    );
  }
});

// 23:59 is the tightest case: one minute more would move the term to the next day.
test.each([
  ['立春', '2024-02-04T16:27'],
  ['冬至', '2019-12-22T12:19'],
  ['立春', '2020-02-04T17:03'],
  ['冬至', '2021-12-21T23:59'],
])('%s begins at %s', (name, start) => {
  const term = solarTermsOfYear(Number(start.slice(0, 4))).find(found => found.name === name);
  expect(term?.start.toIso()).toBe(`${start}:00.000`);
});

function rowsOf(text: string, header?: string): string[][] {
  const isRow = (line: string) => /^\d/.test(line) || (header !== undefined && line.startsWith(header));
  return text
    .split('\n')
    .filter(isRow)
    .map(line => line.split('\t'));
}
