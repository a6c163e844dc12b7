/*
 * Checks how meetings are grouped into slots for editing, first on small written cases and then by
 * a round trip over generated terms.
 */
import { expect, test } from 'vitest';
import { CourseMeeting } from '../data/course.ts';
import { randomTerm } from '../data/fixtures/random_term.ts';
import { expandSlotsToMeetings, groupMeetingsForEditing } from './course_slots.ts';

/** "1/1-2 A101": on Monday, first and second period, in a room of its own. */
function meetingsOf(texts: readonly string[]) {
  return texts.map((text, at) => {
    // "3/1-2 A101" gives weekday 3, periods 1 to 2 and the room "A101"; without a room the last
    // group is an empty string.
    const [, weekday, startPeriod, endPeriod, location] = /^(\d)\/(\d)-(\d) ?(.*)$/.exec(text) ?? [];
    return new CourseMeeting({
      ...{ uuid: `${at}`, weekday: Number(weekday), location },
      ...{ startPeriod: Number(startPeriod), endPeriod: Number(endPeriod), weekMask: '1111' },
    });
  });
}

// In the last case Monday occurs twice, and one slot cannot hold the same day two times, so three
// slots are expected.
test.each([
  ['days that have all else in common', ['3/1-2', '1/1-2'], [[1, 3]]],
  ['another room', ['1/1-2', '3/1-2 A101', '5/1-2'], [[1, 5], [3]]],
  ['a double lesson beside a single one', ['1/1-2', '3/1-1'], [[1], [3]]],
  ['the same twice on one day', ['1/1-1', '2/1-1', '1/1-1'], [[1], [2], [1]]],
])('the slots of %s', (_, texts, weekdays) => {
  expect(groupMeetingsForEditing(meetingsOf(texts)).map(slot => slot.weekdays)).toEqual(weekdays);
});

test('meetings come back from their slots as they were', () => {
  // Grouping may reorder meetings, so both sides are sorted by day and then by id before they are
  // compared.
  const byDay = (meetings: readonly CourseMeeting[]) =>
    meetings.toSorted((a, b) => a.weekday - b.weekday || a.uuid.localeCompare(b.uuid));
  for (let seed = 0; seed < 50; seed++) {
    for (const { meetings } of randomTerm(seed).courses) {
      const slots = groupMeetingsForEditing(meetings);
      expect(byDay(expandSlotsToMeetings(slots))).toEqual(byDay(meetings));
    }
  }
});
