/*
 * Checks that withLunarDays turns a lunar birthday into single events within the chosen days and
 * passes a solar one through with its rule and title as they were.
 */
import { expect, test } from 'vitest';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { at, seriesContext } from '../../../events/series/fixtures/series.ts';
import { specialEvent } from '../../../events/special_days/fixtures/special_event.ts';
import { withLunarDays } from './lunar_days.ts';

test('a lunar birthday leaves with its days, a solar one with its rule', () => {
  const fields = { title: '妈妈', recurrence: new RecurrenceRule({ frequency: 'yearly' }) };
  // Lunar New Year of 1960, which falls on 17 February 2026 and 6 February 2027; 2026 − 1960 gives
  // the age 66.
  const lunar = specialEvent('birthday', '1960-01-28', { isLunar: true, originYear: 1960 }, fields);
  const solar = specialEvent('birthday', '1960-01-28', {}, fields);
  const days = { first: at('2026-01-01').epochDay, last: at('2027-12-31').epochDay };
  const leaving = withLunarDays([lunar, solar], days, seriesContext.expander);
  expect(leaving.map(({ title, start, recurrence }) => [title, start?.formatDateKey(), recurrence])).toEqual([
    ['妈妈66岁生日', '2026-02-17', null],
    ['妈妈67岁生日', '2027-02-06', null],
    ['妈妈', '1960-01-28', solar.recurrence],
  ]);
});
