/*
 * These tests check that lessons find their periods again after a term has gained or lost some.
 * One term of four periods and one course with a lesson in periods 2 and 3 are shared by the
 * cases. Each case derives a changed term from them, runs the course through findPeriodsAgain and
 * compares the names of the periods where the lesson ends up.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from './course.ts';
import { findPeriodsAgain, withPeriodIds } from './fit_to_term.ts';
import { TermPeriods } from './named_periods.ts';
import { PeriodTime, Timetable } from './timetable.ts';

/**
 * Each character becomes one period, numbered from 1, so a string such as 一三四 describes a whole
 * term.
 */
const periodsOf = (names: string) =>
  [...names].map((name, at) => new PeriodTime({ index: at + 1, name, start: '', end: '' }));
const before = withPeriodIds(
  new Timetable({ uuid: 'term', termStart: DateTime.wall(2025, 9, 1), periods: periodsOf('一二三四') }),
  null,
);
/** The term with other periods. Those that stay keep their ids and times. */
const changedTo = (names: string) => {
  const known = new Map(before.periods.map(period => [period.name, period]));
  // Only the number is replaced here. The idIndex stays behind, so areNumberedWithIds turns false
  // as soon as a known period has shifted.
  return before.copyWith({
    periods: periodsOf(names).map(
      period => known.get(period.name)?.copyWith({ index: period.index }) ?? period,
    ),
  });
};
const numbered = (names: string) => {
  const term = changedTo(names);
  // Maps old numbers to new ones: 一三四 gives 1→1, 3→2 and 4→3. Period 2 has no entry, which is how
  // a deletion is told.
  const moved = [...'一二三四'].flatMap((name, at) => {
    const place = names.indexOf(name);
    return place < 0 ? [] : [[at + 1, place + 1] as const];
  });
  return withPeriodIds(term, before, { movedPeriods: new Map(moved) });
};

const meeting = new CourseMeeting({ uuid: 'rule', startPeriod: 2, endPeriod: 3 });
/**
 * This first pass stores the ids of periods 2 and 3 in the lesson; the cases below look for those
 * ids.
 */
const course = findPeriodsAgain(
  new Course({ uuid: 'course', timetableUuid: 'term', meetings: [meeting], isSync: true }),
  new TermPeriods(before),
);

// After 二 is deleted its heir is 一, the nearest before it, so the lesson covers 一三. When only 四 is
// left nothing stands before it, and both ends fall to the first period.
test.each([
  ['one was inserted', numbered('一新二三四'), true, '二三'],
  ['one was deleted', numbered('一三四'), true, '一三'],
  ['both were deleted', numbered('四'), true, '四四'],
  // A version without ids has given the lessons their numbers itself.
  ['a version without ids has inserted one', changedTo('一新二三四'), true, '新二'],
  ['it did so while the lesson was changed here', changedTo('一新二三四'), false, '二三'],
])('a double lesson when %s', (_, term, isSync, expected) => {
  const [found] = findPeriodsAgain(course.copyWith({ isSync }), new TermPeriods(term)).meetings;
  const nameOf = (number = 0) => term.periods.find(({ index }) => index === number)?.name;
  expect(`${nameOf(found?.startPeriod)}${nameOf(found?.endPeriod)}`).toBe(expected);
});

test('a lesson that comes before its term has the new period finds it once that is here', () => {
  // An inserted period gets a random id, so this one object has to serve both calls. A second call
  // of numbered would give 新 another id.
  const periods = new TermPeriods(numbered('一新二三四'));
  const lesson = new CourseMeeting({ uuid: 'rule', startPeriod: 2, endPeriod: 2 });
  const written = findPeriodsAgain(course.copyWith({ meetings: [lesson] }), periods);
  const early = findPeriodsAgain(written, new TermPeriods(before));
  expect(findPeriodsAgain(early, periods)).toEqual(written);
});
