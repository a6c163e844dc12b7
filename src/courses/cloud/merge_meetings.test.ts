import { expect, test } from 'vitest';
import { CourseMeeting } from '../data/course.ts';
import { mergeMeetings } from './merge_meetings.ts';

/** "a1 b2": the rule a on Mondays and b on Tuesdays. */
const read = (text: string) =>
  text.split(' ').map(([uuid, weekday]) => new CourseMeeting({ uuid, weekday: Number(weekday) }));

test.each([
  ['a1 b2', 'a1 b2 c3', 'a1 b2 c3'],
  ['a5 b2', 'a1 b2 c3', 'a5 b2 c3'],
  ['a1', 'a4 b2', 'a4'],
  ['a5 b2 d4', 'a5 b2 c3', 'a5 b2 c3 d4'],
  // Two halves of different plans would place a lesson twice.
  ['a5 b2 d4', 'a3 b2 c3', 'a5 b2 d4'],
  ['b2', 'a3 b2 c3', 'b2'],
])('%s here and %s elsewhere, where both had a1 b2', (mine, theirs, expected) => {
  const merged = mergeMeetings({ mine: read(mine), theirs: read(theirs), previous: read('a1 b2') });
  const texts = merged.map(({ uuid, weekday }) => `${uuid}${weekday}`);
  expect(texts.sort().join(' ')).toBe(expected);
});
