/*
 * Builds, from what the course manager holds at this moment, a list of changes to terms, courses
 * and lessons, and turns the resulting state into lines of text. The choices are made while the
 * list is built, and each `run` acts only when it is called. Most of them save a copy of the term
 * or course that was read at building, so a list belongs to the state it was made from, and an
 * older one would save copies of older data. The same `weekday` serves as day, position and number
 * of weeks, which keeps one draw enough for all entries.
 */
import { DateTime } from '../../src/base/time/date_time.ts';
import { Course, CourseMeeting } from '../../src/courses/data/course.ts';
import { type CourseManager, courseManagerKey } from '../../src/courses/data/course_manager.ts';
import { PeriodTime, Timetable } from '../../src/courses/data/timetable.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Works on terms with their courses, and moves lessons. */
export const randomCourses: RandomWork = {
  changes: changesOfCourses,
  shownOn: coursesOn,
  files: ['courses.db'],
};

/**
 * A Monday, so that weekday 1 falls on the start itself and `weekday - 1` is the distance in days
 * from it.
 */
const termStart = DateTime.wall(2025, 6, 2);
const weekMask = '1'.repeat(20);
const days = [1, 2, 3, 4, 5, 6, 7];

/** What a user may do with terms, courses and lessons now. `value` is the id of a new one. */
function changesOfCourses(
  { services }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const courses = services.get(courseManagerKey);
  const weekday = pick(days) ?? 1;
  const newMeeting = new CourseMeeting({ uuid: `${value}m`, weekday, weekMask });
  // The ids of the course and its meeting come from `value` with a letter added, so they differ
  // from the id of a term made with the same `value`.
  const newCourse = (timetableUuid: string) =>
    new Course({ uuid: `${value}c`, timetableUuid, name: value, meetings: [newMeeting] });
  const addTerm = {
    text: `adds the term ${value}`,
    run: () =>
      courses.saveTogether([new Timetable({ uuid: value, name: value, termStart }), newCourse(value)]),
    created: value,
  };
  const term = pick(courses.timetables);
  // Without a term there is nothing to change or to put a course into, so adding one is the only
  // choice.
  if (!term) return [addTerm];
  const ofTerm = [
    addTerm,
    { text: `adds a course to ${term.uuid}`, run: () => courses.saveCourse(newCourse(term.uuid)) },
    {
      text: `renames the term ${term.uuid} to ${value}`,
      run: () => courses.saveTimetable(term.copyWith({ name: value })),
    },
    {
      text: `changes the weeks of ${term.uuid} to ${10 + weekday}`,
      run: () => courses.saveTimetable(term.copyWith({ totalWeeks: 10 + weekday })),
    },
    {
      text: `puts a period into ${term.uuid} at ${weekday}`,
      // Inserts behind the first `weekday` periods: at 3 the new one becomes the fourth. In a
      // shorter list it goes to the end. `toSpliced` gives a new array and leaves that of the term
      // alone.
      run: () =>
        savePeriods(courses, term, term.periods.toSpliced(weekday, 0, new PeriodTime({ name: value }))),
    },
    {
      text: `takes the period ${weekday} from ${term.uuid}`,
      // The position counts from 0, so 3 takes the fourth period. If there are no more than
      // `weekday` periods, nothing is taken, and the same ones are saved again.
      run: () => savePeriods(courses, term, term.periods.toSpliced(weekday, 1)),
    },
    { text: `deletes the term ${term.uuid}`, run: () => courses.deleteEntity(term.uuid), deleted: term.uuid },
  ];
  const course = pick(courses.coursesOfTimetable(term.uuid));
  return course ? [...ofTerm, ...changesOfCourse(courses, course, { value, weekday, newMeeting })] : ofTerm;
}

/** Saves the periods of a term, numbered anew. Lessons stay in theirs; new ones have no number yet. */
function savePeriods(
  courses: CourseManager,
  term: Timetable,
  periods: readonly PeriodTime[],
): Promise<unknown> {
  // Maps old numbers to new ones. With periods 1, 2, 3 and a new one put at position 1, it holds
  // 1→1, 2→3, 3→4. With the one at position 1 taken instead, it holds 1→1, 3→2, and number 2 has
  // no entry.
  const moved = periods.flatMap(({ index }, at) => (index > 0 ? [[index, at + 1] as const] : []));
  const numbered = periods.map((period, at) => period.copyWith({ index: at + 1 }));
  return courses.saveTimetable(term.copyWith({ periods: numbered }), { movedPeriods: new Map(moved) });
}

function changesOfCourse(
  courses: CourseManager,
  course: Course,
  { value, weekday, newMeeting }: { value: string; weekday: number; newMeeting: CourseMeeting },
): readonly RandomChange[] {
  const { uuid, timetableUuid, meetings } = course;
  // A course without meetings falls back to the new one, so that a weekday is there to reckon
  // with.
  const [meeting = newMeeting] = meetings;
  const change = (text: string, changed: Partial<Course>) => ({
    text: `changes ${text} of ${uuid}`,
    run: () => courses.saveCourse(course.copyWith(changed)),
  });
  // The date of a lesson in the first or second week, by whether the length of `value` is even or
  // odd. For weekday 3 and an odd length it is 2 + 7 = 9 days after the start, 11 June. It reckons
  // from the start that `addTerm` gives, not from a field of the term.
  const ruleDate = termStart.addDays(meeting.weekday - 1 + 7 * (value.length % 2));
  const lesson = { course, meeting, ruleDate, date: ruleDate };
  const move = (scope: 'occurrence' | 'future') => ({
    text: `moves ${scope} of ${uuid} ${ruleDate.formatDateKey()} to ${weekday}`,
    // The target stays in the week of the lesson: from weekday 3 to weekday 1 is -2 days. Equal
    // weekdays give the same date, and then only the period can differ.
    run: () =>
      courses.adjustCourseOccurrence(lesson, {
        ...{ scope, action: 'reschedule', reason: value, targetPeriods: [weekday, weekday] },
        targetDate: ruleDate.addDays(weekday - meeting.weekday),
      }),
  });
  return [
    change(`the name to ${value}`, { name: value }),
    change(`the teacher to ${value}`, { teacher: value }),
    change(`the rules`, { meetings: [...meetings, newMeeting] }),
    move('occurrence'),
    move('occurrence'),
    move('future'),
    // Without this course, its term may be empty, and stay where it was made.
    { text: `deletes ${uuid}`, run: () => courses.deleteEntity(uuid), deleted: timetableUuid },
  ];
}

function coursesOn({ services }: CloudDevice): readonly string[] {
  const courses = services.get(courseManagerKey);
  return courses.timetables
    .filter(term => courses.isReadyForSync(term))
    .flatMap(term => {
      const ofTerm = courses.coursesOfTimetable(term.uuid);
      // Adjustments whose course is not among those of the term are left out, so leftovers of a
      // deleted course make no difference to the lines.
      const adjustments = courses
        .exceptionsOfTimetable(term.uuid)
        .filter(({ courseUuid }) => ofTerm.some(({ uuid }) => uuid === courseUuid));
      // `enabled` is set to the same value for all terms, so that states which differ only in
      // which term is enabled give equal lines.
      return [term.copyWith({ enabled: true }), ...ofTerm, ...adjustments];
    })
    .map(entity => {
      const { uuid, remoteId, isSync } = entity;
      return `course ${uuid}: ${remoteId}|${isSync}|${JSON.stringify(entity.toJson())}`;
    });
}
