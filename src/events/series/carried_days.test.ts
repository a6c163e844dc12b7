import { expect, test } from 'vitest';
import { CalendarEvent } from '../model/calendar_event.ts';
import { carryExceptionDates } from './carried_days.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';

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
  const carried = carryExceptionDates(seriesContext.expander, series, at('2025-03-24'), next, move);
  expect([...carried.values()].map(date => date.formatDateKey())).toEqual([
    '2025-03-31',
    '2025-04-08',
    '2025-04-14',
  ]);
});
