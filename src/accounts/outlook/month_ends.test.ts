import { expect, test } from 'vitest';
import { datesOf, type GraphRecurrence } from '../../../tests/servers/graph_days.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { at, ruleOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { graphRecurrence, ruleFromGraph } from './repeat_pattern.ts';

test.each([
  ['2024-01-31', { frequency: 'monthly' }],
  ['2024-01-30', { frequency: 'monthly' }],
  ['2024-01-31', { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [-1] } }],
  ['2024-02-29', { frequency: 'yearly', byMonths: ['feb'], monthlyType: { type: 'MonthlyDay', days: [-1] } }],
] as const)('the end of a month is the same day at Outlook: from %s %o', (day, fields) => {
  const start = at(day);
  const rule = ruleOf({ ...fields, until: at('2027-03-05') });
  const series = new CalendarEvent({ start, allDay: true, recurrence: rule });
  const daysOf = (event: CalendarEvent) =>
    [start, ...seriesContext.expander.expandOccurrences(event, start, at('2027-03-05'))].map(date =>
      date.formatDateKey(),
    );
  const there = graphRecurrence(series, rule, start, 'Asia/Shanghai') as unknown as GraphRecurrence;
  expect(datesOf(there)).toEqual(daysOf(series));
  expect(daysOf(series.copyWith({ recurrence: ruleFromGraph(there) }))).toEqual(daysOf(series));
});
