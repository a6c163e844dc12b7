import { expect, test } from 'vitest';
import { CalendarEvent } from '../model/calendar_event.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';
import { adjustRuleForSplit } from './split_series.ts';

const { expander } = seriesContext;
const tenMondays = ruleOf({ frequency: 'weekly', count: 10 });
const untilJune = ruleOf({ frequency: 'weekly', until: at('2025-06-30') });
const untilMorning = ruleOf({ frequency: 'weekly', until: at('2025-03-31T09:00') });

test.each([
  ['what is left of the count', tenMondays, tenMondays, '2025-03-24', { count: 7 }],
  ['the whole count from the first day on', tenMondays, tenMondays, '2025-03-03', { count: 10 }],
  [
    'a count that the user has changed',
    tenMondays,
    ruleOf({ frequency: 'weekly', count: 5 }),
    '2025-03-24',
    { count: 5 },
  ],
  [
    'a last day as much later as the occurrence',
    untilJune,
    untilJune,
    '2025-03-24',
    { until: at('2025-07-02') },
  ],
  [
    'the day of an end that has a time',
    untilMorning,
    untilMorning,
    '2025-03-24',
    { until: at('2025-04-02') },
  ],
])('a series that goes on two days later gets %s', (_, old, rule, date, expected) => {
  const series = new CalendarEvent({ start: at('2025-03-03'), recurrence: old });
  const adjusted = adjustRuleForSplit(expander, series, at(date), at(date).addDays(2), rule);
  expect(adjusted).toMatchObject(expected);
});
