import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import type { CourseOccurrence } from '../../../courses/lessons_of_days/course_occurrence.ts';
import { comingLessons, slotsOfWeek } from './course_of_day.ts';

const day = DateTime.wall(2026, 9, 8);

function lesson(key: string, periods: readonly [number, number], hours?: readonly [number, number]) {
  const [start, end] = (hours ?? [0, 0]).map(hour => day.with({ hour }));
  const meeting = { startPeriod: periods[0], endPeriod: periods[1] };
  return { key, date: day, meeting, start, end, hasTime: hours !== undefined } as CourseOccurrence;
}

const lessons = [
  lesson('maths', [1, 2], [8, 10]),
  lesson('music', [9, 9]),
  lesson('physics', [1, 3], [8, 11]),
];
const keys = (list: readonly CourseOccurrence[]) => list.map(({ key }) => key).join(' ');

test('a lesson is over at its end, one without times with its day', () => {
  const coming = [day.with({ hour: 9 }), day.with({ hour: 10 }), day.with({ hour: 23 }), day.addDays(1)];
  expect(coming.map(now => keys(comingLessons(lessons, now)))).toEqual([
    'maths music physics',
    'music physics',
    'music',
    '',
  ]);
});

test('lessons of the same periods share a row, with their hours if all have the same', () => {
  const others = [lesson('sports', [1, 2], [8, 10]), lesson('of her brother', [1, 3], [9, 11])];
  const slots = slotsOfWeek([...lessons, ...others]);
  expect(slots.map(slot => [keys(slot.lessons), slot.title])).toEqual([
    ['maths sports', '08:00\n10:00'],
    ['physics of her brother', '第 1–3 节'],
    ['music', '第 9 节'],
  ]);
});
