/*
 * Checks how a yearly lunar day finds its solar date, including the cases that bend to a nearby
 * day instead of giving null.
 */
import { expect, test } from 'vitest';
import { lunarToSolar } from './lunar_to_solar.ts';

// Month 12 of 2024 has 29 days, so day 30 becomes 29, the eve of 2025-01-29.
test.each([
  ['an ordinary day', 2025, 1, 1, false, '2025-01-29'],
  ['the 30th of a short month is its last day', 2024, 12, 30, false, '2025-01-28'],
  ['the 30th of a short leap month', 2025, 6, 30, true, '2025-08-22'],
  ['a leap month that the year does not have is the ordinary one', 2024, 6, 1, true, '2024-07-06'],
  ['no such month', 2025, 13, 1, false, undefined],
  ['no such day', 2025, 1, 0, false, undefined],
  ['beyond the calendar', 2150, 1, 1, false, undefined],
])('%s', (_, year, month, day, isLeapMonth, expected) => {
  expect(lunarToSolar(year, month, day, isLeapMonth)?.formatDateKey()).toBe(expected);
});
