/*
 * Times four kinds of work on date-times: creating, stepping by days, reading fields, and writing
 * with parsing. Every loop adds to one sum, so its results are used.
 */
import { DateTime } from '../src/base/time/date_time.ts';
import type { Bench } from './harness.ts';

const million = 1_000_000;

/** What the calendar does hundreds of thousands of times for one screen. */
export const bench: Bench = async measure => {
  let sum = 0;
  await measure('1,000,000 date-times created', () => {
    for (let index = 0; index < million; index++) {
      sum += DateTime.wall(2024, 1 + (index % 12), 1 + (index % 28), index % 24, index % 60).day;
    }
  });
  await measure('1,000,000 times the next day', () => {
    let day = DateTime.wall(1900, 1, 1, 9);
    // Index 0 goes back 999 days and the next 999 steps return to the start, so the dates never
    // leave that range.
    for (let index = 0; index < million; index++) day = day.addDays(index % 1000 === 0 ? -999 : 1);
    sum += day.year;
  });
  const days = Array.from({ length: 1000 }, (_, index) =>
    DateTime.wall(2024, 1, index, index % 24, index % 60),
  );
  await measure('1,000,000 date-times read', () => {
    for (let run = 0; run < million / days.length; run++) {
      for (const day of days) sum += day.year + day.month + day.day + day.hour + day.minute + day.weekday;
    }
  });
  await measure('100,000 date-times written and read again', () => {
    for (let run = 0; run < 100; run++) {
      for (const day of days) sum += DateTime.parse(day.toIso())?.day ?? 0;
    }
  });
  // A field that is undefined turns the sum into NaN, and no later addition can undo that.
  if (Number.isNaN(sum)) throw new Error('A date-time has no fields');
};
