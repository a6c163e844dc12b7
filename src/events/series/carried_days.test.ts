/*
 * Checks where excluded days go when a weekly series goes on in a daily rhythm: each keeps its
 * date if the new series has it, else it moves by `days`.
 */
import { expect, test } from 'vitest';
import { CalendarEvent } from '../model/calendar_event.ts';
import { carryExceptionDates } from './carried_days.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';
import { fromUtc } from './utc_dates.ts';

test('in another rhythm an excluded day keeps its date', () => {
  const series = new CalendarEvent({
    start: at('2025-03-03'),
    recurrence: ruleOf({ frequency: 'weekly' }),
    exDates: ['2025-03-17', '2025-03-31', '2025-04-02', '2025-04-07', '2025-04-14'].map(at),
  });
  const next = new CalendarEvent({
    start: at('2025-03-25'),
    recurrence: ruleOf({ frequency: 'daily', interval: 2 }),
  });
  const move = { shownStart: at('2025-03-25'), days: 1, isTogether: false };
  // 17 March lies before the split and 2 April is no Monday, so both drop out. The new series has
  // every second day from 25 March: 31 March and 14 April are among them, 7 April is not and goes
  // to the 8th.
  const carried = carryExceptionDates(seriesContext.expander, series, at('2025-03-24'), next, move);
  expect([...carried.values()].map(date => date.formatDateKey())).toEqual([
    '2025-03-31',
    '2025-04-08',
    '2025-04-14',
  ]);
});

test.each(['03:00', '23:00'])('what leaves UTC at %s keeps the excluded day that was shown', hour => {
  const [start, exDate] = [at(`2025-03-03T${hour}`), at(`2025-03-17T${hour}`)];
  const recurrence = ruleOf({ frequency: 'weekly' });
  const series = new CalendarEvent({ start, startTimezone: 'UTC', recurrence, exDates: [exDate] });
  const next = new CalendarEvent({ start: fromUtc(start), recurrence: ruleOf({ frequency: 'daily' }) });
  // East of UTC 23:00 may fall on the next date, far west of it 03:00 on the previous one.
  const move = { days: fromUtc(start).daysSince(start), isTogether: false };
  const carried = carryExceptionDates(seriesContext.expander, series, start, next, move);
  expect([...carried.values()].map(date => date.formatDateKey())).toEqual([fromUtc(exDate).formatDateKey()]);
});
