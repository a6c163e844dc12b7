/*
 * Checks that withPlainRepeats keeps the days of a series whichever way it leaves: as single
 * events, as a rule with exDates, or as both. Some expected days come from the Chinese holidays of
 * autumn 2026, which the shared expander has to know. The last test expands what leaves and
 * compares it with the original event.
 */
import { expect, test } from 'vitest';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { occurrencesOf } from '../../../events/range/occurrences.ts';
import { at, seriesContext } from '../../../events/series/fixtures/series.ts';
import { specialEvent } from '../../../events/special_days/fixtures/special_event.ts';
import { withPlainRepeats } from './plain_repeats.ts';

test('a lunar birthday leaves with its days, a solar one with its rule', () => {
  const fields = { title: '妈妈', recurrence: new RecurrenceRule({ frequency: 'yearly' }) };
  const lunar = specialEvent('birthday', '1960-01-28', { isLunar: true, originYear: 1960 }, fields);
  const solar = specialEvent('birthday', '1960-01-28', {}, fields);
  const days = { first: at('2026-01-01').epochDay, last: at('2027-12-31').epochDay };
  // The solar birthday is renamed on this path, since one title has to serve every year and so can
  // hold no age.
  const leaving = withPlainRepeats([lunar, solar], days, seriesContext.expander);
  expect(leaving.map(({ title, start, recurrence }) => [title, start?.formatDateKey(), recurrence])).toEqual([
    ['妈妈66岁生日', '2026-02-17', null],
    ['妈妈67岁生日', '2027-02-06', null],
    ['妈妈的生日', '1960-01-28', solar.recurrence],
  ]);
});

test('what other programs would show on other days leaves day by day, or with the days that it skips', () => {
  const days = { first: at('2026-09-28').epochDay, last: at('2026-10-11').epochDay };
  const event = (rule: ConstructorParameters<typeof RecurrenceRule>[0]) =>
    new CalendarEvent({ title: '早会', start: at('2026-09-28T09:00'), recurrence: new RecurrenceRule(rule) });
  // Up to 11 October the rule names 28 September and 1, 5 and 8 October; the 1st and 5th are
  // holidays and become exDates.
  const weekdays = { frequency: 'weekly', byWeekdays: ['mo', 'th'], skipHolidays: true } as const;
  // The 28th is neither of these days, yet as the start it counts, so three single events are
  // expected.
  const monthDays = { frequency: 'monthly', monthlyType: { type: 'MonthlyDay', days: [29, 30] } } as const;
  const [series, ...single] = withPlainRepeats(
    [event({ ...weekdays, until: at('2026-10-11') }), event(monthDays)],
    days,
    seriesContext.expander,
  );
  expect(series?.exDates?.map(date => date.formatDateKey())).toEqual(['2026-10-01', '2026-10-05']);
  expect(single.map(({ start }) => start?.formatDateKey())).toEqual([
    '2026-09-28',
    '2026-09-29',
    '2026-09-30',
  ]);
});

test('statutory workdays and days off leave as the days that they are', () => {
  const span = { first: at('2026-09-19').epochDay, last: at('2026-10-11').epochDay };
  for (const dateFilter of ['legalWorkday', 'legalHoliday'] as const) {
    const recurrence = new RecurrenceRule({ frequency: 'daily', dateFilter, until: at('2026-10-11') });
    // A Sunday: in the workday round it lies outside Monday to Friday, so it leaves as a single
    // event and the series starts later.
    const event = new CalendarEvent({ title: '早会', start: at('2026-09-20T09:00'), recurrence });
    const daysOf = (events: readonly CalendarEvent[]) =>
      events
        .flatMap(one => occurrencesOf(one, span, seriesContext.expander))
        .map(({ start }) => start?.formatDateKey())
        .sort();
    const leaving = withPlainRepeats([event], span, seriesContext.expander);
    expect(leaving.every(one => !one.recurrence?.dateFilter)).toBe(true);
    expect(daysOf(leaving)).toEqual(daysOf([event]));
    // The single event on the start would otherwise share the id of the series that leaves beside
    // it.
    expect(new Set(leaving.map(({ id }) => id)).size).toBe(leaving.length);
  }
});
