/*
 * Checks `repairEventEnd` with a table of starts, ends and zones, including ends that must be
 * compared with the start as instants and not by their clock readings.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { repairEventEnd } from './repair_event_end.ts';

const newYork = 'America/New_York';
const shanghai = 'Asia/Shanghai';

// In the third row the end moves to 20 June 09:00, still before 10:00, so it goes on to the 21st.
// In the fifth, 22:00 in Shanghai is 10:00 in New York, so an end at 11:00 there is already later.
test.each([
  ['as it is', '2025-06-20T10:00', '2025-06-20T10:00', {}, '2025-06-20T10:00'],
  ['to the day of the start', '2025-06-20T10:00', '2025-06-18T11:00', {}, '2025-06-20T11:00'],
  ['to the day after', '2025-06-20T10:00', '2025-06-19T09:00', {}, '2025-06-21T09:00'],
  ['of a whole day', '2025-06-20', '2025-06-18', { allDay: true }, '2025-06-20'],
  [
    'later, though its clock shows less',
    '2025-06-20T22:00',
    '2025-06-20T11:00',
    { startTimezone: shanghai, endTimezone: newYork },
    '2025-06-20T11:00',
  ],
  [
    'earlier, though its clock shows more',
    '2025-06-20T10:00',
    '2025-06-20T12:00',
    { startTimezone: newYork, endTimezone: shanghai },
    '2025-06-21T12:00',
  ],
])('an end %s', (_, start, end, zones, repaired) => {
  const event = new CalendarEvent({ start: DateTime.parse(start), end: DateTime.parse(end), ...zones });
  expect(repairEventEnd(event)).toEqual(DateTime.parse(repaired));
});
