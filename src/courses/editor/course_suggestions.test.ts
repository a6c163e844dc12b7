/*
 * Checks how entered texts are ranked and merged: by how often they occur, then by their code
 * units, with case and outer spaces left out of the comparison.
 */
import { expect, test } from 'vitest';
import { Course, CourseMeeting } from '../data/course.ts';
import { collectCourseSuggestions, locationsOf, teachersOf } from './course_suggestions.ts';

const coursesOf = (...teachers: readonly string[]) =>
  teachers.map((teacher, at) => new Course({ uuid: `${at}`, teacher }));

test.each([
  [
    'those of several courses first',
    ['王老师', '李老师', ' 李老师 ', '赵老师', '赵老师', '赵老师'],
    '赵老师 李老师 王老师',
  ],
  ['equal ones by their text', ['王老师', '李老师', '王老师', '李老师'], '李老师 王老师'],
  ['one form of each', ['Smith', 'smith', '  '], 'Smith'],
])('%s', (_, teachers, expected) => {
  expect(collectCourseSuggestions(coursesOf(...teachers), teachersOf).join(' ')).toBe(expected);
});

test('rooms of single slots count too', () => {
  // A101 counts twice and B202 once, and the empty location is dropped, so the default room comes
  // second although locationsOf lists it first.
  const meetings = ['A101', 'A101', ''].map(location => new CourseMeeting({ location }));
  const course = new Course({ uuid: '', defaultLocation: 'B202', meetings });
  expect(collectCourseSuggestions([course], locationsOf)).toEqual(['A101', 'B202']);
});
