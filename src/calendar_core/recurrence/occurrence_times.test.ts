/*
 * Checks how long an item lasts and where the end of a later occurrence falls on the clock. Each
 * row gives an item of October 2025, whose start is then moved to 1 November, so that the
 * occurrence spans the night of the clock change. With a zone the elapsed hours are kept; without
 * one the clock readings are.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { itemDuration, occurrenceEnd } from './occurrence_times.ts';
import type { RepeatingItem } from './repeating_item.ts';

const [newYork, shanghai] = ['America/New_York', 'Asia/Shanghai'];

// Clocks in New York went back on the night to 2 November 2025.
test.each([
  [
    'a night shift is as long as ever',
    '2025-10-30T22:00',
    '2025-10-31T06:00',
    newYork,
    null,
    8,
    '2025-11-02T05:00',
  ],
  [
    'without a zone the clock alone counts',
    '2025-10-30T22:00',
    '2025-10-31T06:00',
    null,
    null,
    8,
    '2025-11-02T06:00',
  ],
  [
    'a flight lands by the clock there',
    '2025-10-30T13:00',
    '2025-10-31T16:00',
    newYork,
    shanghai,
    15,
    '2025-11-02T16:00',
  ],
  ['nobody knows when', '2025-10-30T22:00', null, newYork, null, null, undefined],
])('%s', (_, start, end, startTimezone, endTimezone, hours, occurrenceEndsAt) => {
  const item: RepeatingItem = {
    start: DateTime.parse(start),
    startTimezone,
    startTimezoneDefinition: null,
    end: end === null ? null : DateTime.parse(end),
    endTimezone,
    endTimezoneDefinition: null,
    allDay: false,
    recurrence: null,
    exDates: null,
    specialData: null,
  };
  // A missing end gives null on both sides, because `hours &&` passes null through instead of
  // multiplying it.
  expect(itemDuration(item)).toBe(hours && hours * microsPerHour);
  const occurrence = item.start?.with({ month: 11, day: 1 });
  // 22:00 plus eight elapsed hours is 05:00, since that night has an hour more.
  expect(occurrence && occurrenceEnd(item, occurrence)?.toIso().slice(0, 16)).toBe(occurrenceEndsAt);
});
