/*
 * Checks how `findEvent` resolves ids against a small map of stored events: a daily series that
 * crosses midnight, one of its days stored under an id of its own, and a lunar all-day series.
 * Computed occurrences are compared field by field, other ids by the title they lead to.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { findEvent } from './find_event.ts';

const recurrence = new RecurrenceRule({ frequency: 'daily' });
const stored = new Map(
  [
    new CalendarEvent({
      id: 'a',
      start: DateTime.wall(2024, 3, 1, 23, 30),
      end: DateTime.wall(2024, 3, 2, 0, 30),
      startTimezone: 'America/New_York',
      recurrence,
    }),
    new CalendarEvent({ id: 'a__2024-03-05', title: '改期' }),
    new CalendarEvent({
      id: 'lunar',
      start: DateTime.wall(2024, 2, 10),
      allDay: true,
      recurrence,
      specialData: new SpecialDateData({ isLunar: true, lunarMonth: 1, lunarDay: 1 }),
    }),
  ].map(event => [event.id, event]),
);
const find = (id: string) => findEvent(id => stored.get(id), id);

// The day in the id lies nine days after the series start of 1 March, so the start moves nine days
// and the end still falls on the following morning.
test('an occurrence has its own times and does not repeat', () => {
  expect(find('a__2024-03-10')).toMatchObject({
    id: 'a__2024-03-10',
    start: DateTime.wall(2024, 3, 10, 23, 30),
    end: DateTime.wall(2024, 3, 11, 0, 30),
    startTimezone: 'America/New_York',
    recurrence: null,
  });
  expect(find('lunar__2025-01-29')?.specialData).toMatchObject({
    lunarMonth: 1,
    lunarDay: 1,
    originYear: 2025,
  });
});

// The first id is stored itself, which wins over computing it from `a`. The others give null: an
// unreadable date, an unknown series, a third part after the date, and a milestone that `a` does
// not have.
test.each([
  ['a__2024-03-05', '改期'],
  ['a__someday', undefined],
  ['b__2024-03-10', undefined],
  ['a__2024-03-10__x', undefined],
  ['a__2024-03-10__milestone_100', undefined],
])('%s is %s', (id, title) => {
  expect(find(id)?.title).toBe(title);
});
