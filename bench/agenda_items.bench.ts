import { DateTime } from '../src/base/time/date_time.ts';
import { StatutoryDayTable } from '../src/calendar_core/days/statutory_day_table.ts';
import { generateSeries } from '../src/calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceExpander } from '../src/calendar_core/recurrence/recurrence_expander.ts';
import { itemDuration, occurrenceEnd } from '../src/calendar_core/recurrence/occurrence_times.ts';
import { CalendarEvent } from '../src/events/model/calendar_event.ts';
import type { Bench } from './harness.ts';

export const bench: Bench = async measure => {
  const series = Array.from({ length: 1000 }, (_, seed) => new CalendarEvent({ ...generateSeries(seed).item, title: 'x', id: `s${seed}` }));
  const expander = new RecurrenceExpander(new StatutoryDayTable());
  const first = DateTime.wall(2024, 10, 28);
  for (const days of [1, 30, 42, 92, 365]) {
    let n = 0;
    await measure(`${days} days`, () => {
      n = 0;
      for (const item of series) n += expander.expandOccurrences(item, first, first.addDays(days)).length;
    });
    console.log(n);
    await measure(`${days} days with ends`, () => {
      for (const item of series) {
        const duration = itemDuration(item);
        for (const start of expander.expandOccurrences(item, first, first.addDays(days))) occurrenceEnd(item, start, duration);
      }
    });
    await measure(`${days} days with copies`, () => {
      for (const item of series) {
        const duration = itemDuration(item);
        for (const start of expander.expandOccurrences(item, first, first.addDays(days)))
          item.copyWith({ id: item.occurrenceKey(start), start, end: occurrenceEnd(item, start, duration), recurrence: null });
      }
    });
  }
  const singles = Array.from({ length: 10000 }, (_, i) => series[i % 1000]!.copyWith({ id: `e${i}`, recurrence: null }));
  await measure('copies of 10000', () => singles.map(s => s.copyWith({ title: 'u' })));
  await measure('spread of 10000', () => singles.map(s => ({ ...s, title: 'u' })));
  await measure('assign of 10000', () => singles.map(s => Object.assign(Object.create(CalendarEvent.prototype), s)));
  await measure('deviceStart of 10000', () => singles.map(s => s.deviceStart()));
};
