/*
 * Compares the app's own expansion of repeating events with the library rrule-temporal. Both get
 * the same 1,000 generated series and the same two ranges, a month and a year. The app takes the
 * series as an item, the library as iCalendar text.
 */
import { RRuleTemporal } from 'rrule-temporal';
import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { generateSeries } from '../src/calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import type { Bench } from './harness.ts';

const ranges = [
  ['a month', DateTime.wall(2024, 11), DateTime.wall(2024, 12)],
  ['a year', DateTime.wall(2024), DateTime.wall(2025)],
] as const;

export const bench: Bench = async measure => {
  const series = Array.from({ length: 1000 }, (_, seed) => generateSeries(seed));
  const expander = new RecurrenceExpander(new StatutoryDayTable());
  for (const [name, from, to] of ranges) {
    await measure(`${name} of 1,000 series begun over 30 years`, () => {
      for (const { item } of series) expander.expandOccurrences(item, from, to);
    });
    // The library is given the bounds as dates, made from the same instants.
    const [after, before] = [new Date(from.instant), new Date(to.instant)];
    await measure(
      `${name} of the same series, by rrule-temporal`,
      () => {
        // The rule is built from its text in each round, so the time holds the parsing too.
        for (const { icsText } of series) new RRuleTemporal({ rruleString: icsText }).between(after, before);
      },
      5,
    );
  }
};
