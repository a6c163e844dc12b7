/*
 * Checks what a file changes in a term, without services or a store. The first test takes random
 * terms through a real CSV export and back; the others build small files by hand, with courses in
 * a short notation that courseOf reads and rulesOf writes. recordsOf turns a result into the
 * records of a term, so that it can be compared or merged into again.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { randomTerm } from '../data/fixtures/random_term.ts';
import { Timetable } from '../data/timetable.ts';
import type { ImportedTimetable } from '../files/imported_timetable.ts';
import { buildCompleteTimetableCsv, importTimetableCsvBytes } from '../files/timetable_csv_file.ts';
import type { TermRecords } from '../files/timetable_export.ts';
import { type CourseImport, createTermFromCourseFile, mergeCourseFileIntoTerm } from './merge_course_file.ts';

/**
 * The week is needed for the export alone. It has no lessons, since these tests look at the
 * records that come back.
 */
async function fileOf(records: TermRecords): Promise<ImportedTimetable> {
  const week = {
    weekStart: records.term.firstWeekStart,
    lessons: [],
    weekdays: new Set([1]),
    showDates: false,
  };
  const csv = await buildCompleteTimetableCsv({ ...records, ...week });
  return importTimetableCsvBytes(new TextEncoder().encode(csv));
}

/**
 * Stands for a field that this version does not know. It must survive a merge, or the contents of
 * a course would differ and the course would count as changed.
 */
const ofLaterVersion = { icon: '🎨' };

/** The records of a term as the store has them afterwards. */
function recordsOf({ term, entities }: CourseImport): TermRecords {
  // The entities hold just what is new or changed. For a term that was just created this is
  // everything, but after a merge an untouched course is absent. The term itself passes neither
  // filter.
  return {
    term,
    courses: entities.filter(entity => entity instanceof Course),
    exceptions: entities.filter(entity => entity instanceof CourseException),
  };
}

test('a term into which its own file is merged stays as it is, also one that was made from the file', async () => {
  for (let seed = 0; seed < 40; seed++) {
    const { term, courses, adjustments: exceptions } = randomTerm(seed);
    // Some enter a course once for each of its days.
    const named = courses.map(course =>
      course.copyWith({ name: seed % 2 ? '语文' : course.name, unknownFields: ofLaterVersion }),
    );
    // With an odd seed all courses share one name, so name and teacher may no longer tell them
    // apart.
    const records = { term, courses: named, exceptions };
    const file = await fileOf(records);
    expect(mergeCourseFileIntoTerm(file, records).entities, `term ${seed}`).toEqual([]);
    // The copy has new uuids for its courses and meetings, so the merge further down has to find
    // them by likeness instead of by uuid. The names are compared first to show that courses of
    // one name stay separate in a new term.
    const copy = recordsOf(createTermFromCourseFile(file, []));
    expect(copy.courses.map(({ name }) => name)).toEqual(file.courses.map(({ name }) => name));
    expect(mergeCourseFileIntoTerm(file, copy).entities, `copy ${seed}`).toEqual([]);
  }
});

test('an adjustment that takes the place of another one keeps what this version does not know', () => {
  const course = courseOf('美术', '3/6-6 A101 1111');
  // The date is the Wednesday of the first week, a day on which the course's one meeting takes
  // place.
  const cancelled = new CourseException({
    ...{ uuid: 'one', timetableUuid: 'term', courseUuid: course.uuid, meetingUuid: '3/6-6 A101 1111' },
    ...{ originalDate: DateTime.wall(2026, 9, 9), unknownFields: ofLaterVersion },
  });
  // The same lesson with another action. The lesson matches and the action differs, so the record
  // is replaced: it takes the uuid and the unknown fields of the one that is present.
  const moved = cancelled.copyWith({ action: 'reschedule', unknownFields: null });
  const file = { timetable: term, courses: [course], exceptions: [moved], warnings: [] };
  const { exceptions } = recordsOf(
    mergeCourseFileIntoTerm(file, { term, courses: [course], exceptions: [cancelled] }),
  );
  expect(exceptions).toMatchObject([{ uuid: 'one', action: 'reschedule', unknownFields: ofLaterVersion }]);
});

/**
 * Starts on a Monday and has 4 weeks, so a full week mask has 4 digits. The test above may use it
 * because its body runs after the module has been evaluated.
 */
const term = new Timetable({ uuid: 'term', termStart: DateTime.wall(2026, 9, 7), totalWeeks: 4 });

/** "1/3-4 A101 1010": on Monday, from period 3 to 4, in this room in these weeks. Its place is its uuid. */
function courseOf(name: string, ...rules: string[]): Course {
  // The rules are part of the uuid, so two courses of one name remain two items as long as their
  // rules differ.
  return new Course({
    ...{ uuid: `${name}${rules}`, timetableUuid: 'term', name, teacher: '王老师' },
    meetings: rules.map(rule => {
      const [time = '', location, weekMask] = rule.split(' ');
      // "3/6-6" becomes 3, 6 and 6: the weekday, then the first and the last period.
      const [weekday, startPeriod, endPeriod] = time.split(/[/-]/).map(Number);
      return new CourseMeeting({ uuid: rule, weekday, startPeriod, endPeriod, location, weekMask });
    }),
  });
}

/**
 * Leaves out the uuid, which a merged meeting keeps from the present one and which would no longer
 * fit its room or weeks.
 */
const rulesOf = ({ meetings }: Course) =>
  meetings.map(
    ({ weekday, startPeriod, endPeriod, location, weekMask }) =>
      `${weekday}/${startPeriod}-${endPeriod} ${location} ${weekMask}`,
  );

// The mask "11" is filled up to the term's 4 weeks as "1100". In the second case the blank before
// the name does not hinder the match, and the file's spelling wins; A101 joins 1000 and 0010 to
// 1010, B202 joins 0100 and 0001 to 0101, and C303 finds both present meetings taken and becomes a
// new one. A changed room is matched by time alone, takes the file's room and joins the weeks to
// 1100. In the last case the second course follows the first into the same place, so the meetings
// add up.
test.each<[string, Course[], Course[], Record<string, string[]>]>([
  ['a new course', [], [courseOf('美术', '3/6-6 A101 11')], { 美术: ['3/6-6 A101 1100'] }],
  [
    'the same time in the same room, and in another one',
    [courseOf('美术', '3/6-6 A101 1000', '3/6-6 B202 0100')],
    [courseOf(' 美术', '3/6-6 B202 0001', '3/6-6 A101 0010', '3/6-6 C303 0001')],
    { ' 美术': ['3/6-6 A101 1010', '3/6-6 B202 0101', '3/6-6 C303 0001'] },
  ],
  [
    'a room that has changed',
    [courseOf('美术', '3/6-6 A101 1000')],
    [courseOf('美术', '3/6-6 B202 0100')],
    { 美术: ['3/6-6 B202 1100'] },
  ],
  [
    'two courses of one name for one',
    [courseOf('美术', '1/1-1 A 1111')],
    [courseOf('美术', '2/1-1 A 1111'), courseOf('美术', '3/1-1 A 1111')],
    { 美术: ['1/1-1 A 1111', '2/1-1 A 1111', '3/1-1 A 1111'] },
  ],
])('merging brings %s', (_, present, courses, expected) => {
  const file = { timetable: term, courses, exceptions: [], warnings: [] };
  const merged = recordsOf(mergeCourseFileIntoTerm(file, { term, courses: present, exceptions: [] }));
  expect(Object.fromEntries(merged.courses.map(course => [course.name, rulesOf(course)]))).toEqual(expected);
});

// Names are compared without outer blanks, so " 秋季 " already takes "秋季". The number rises until a
// name is free: 1 gives "（导入）", and when that is taken as well, 2 gives "（导入 2）".
test.each([
  [['春季'], '秋季'],
  [[' 秋季 '], '秋季（导入）'],
  [['秋季', '秋季（导入）'], '秋季（导入 2）'],
])('beside %s the term is called %s', (names, expected) => {
  const others = names.map(name => term.copyWith({ name }));
  const file = { timetable: term.copyWith({ name: ' 秋季' }), courses: [], exceptions: [], warnings: [] };
  expect(createTermFromCourseFile(file, others).term.name).toBe(expected);
});
