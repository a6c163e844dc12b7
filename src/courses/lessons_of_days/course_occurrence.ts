import { compareTexts } from '../../base/text/compare_texts.ts';
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { ruleOfAdjusted } from '../data/continued_rules.ts';
import type { Course, CourseMeeting } from '../data/course.ts';
import { type CourseException, lessonKeyOf } from '../data/course_exception.ts';
import type { Timetable } from '../data/timetable.ts';

/** A course on one day: a lesson. */
export interface CourseOccurrence {
  /** Names the lesson wherever it is moved: course, meeting and the day on which its rule places it. */
  readonly key: string;
  readonly course: Course;
  /** The rule of the lesson, with the periods in which it is held, also where they were changed for this day. */
  readonly meeting: CourseMeeting;
  /** The day on which its rule places it: that of its teaching week. */
  readonly ruleDate: DateTime;
  /** The day on which it is held. */
  readonly date: DateTime;
  /**
   * Moments, as the clocks of the term show them: compare them with `clock.instant` or another moment, never with what a
   * clock shows. Midnight of its day without times.
   */
  readonly start: DateTime;
  readonly end: DateTime;
  /** Whether its periods have times. Without them it stands only in the timetable. */
  readonly hasTime: boolean;
  readonly location: string;
  readonly adjustment: CourseException | null;
  /** The lessons that this one is made of, where several rules of its course follow one another. */
  readonly parts?: readonly CourseOccurrence[];
}

/**
 * The longest break within a lesson, in minutes. After a longer one, such as at noon, the same course is another
 * lesson.
 */
const longestBreak = 30;

/** What the lessons of a term are worked out from. */
interface TermRecords {
  readonly term: Timetable;
  readonly courses: readonly Course[];
  readonly adjustments: readonly CourseException[];
  /** Tells days off, on which most courses are not held. */
  readonly statutoryDays: Pick<StatutoryDayTable, 'statutoryDayMark'>;
}

interface TermDays extends TermRecords {
  /** The first and the last day, both included. */
  readonly firstDay: DateTime;
  readonly lastDay: DateTime;
}

/** The lessons that are held on these days, in their order. */
export function expandCourseOccurrences({
  firstDay,
  lastDay,
  ...records
}: TermDays): readonly CourseOccurrence[] {
  const shown = { first: firstDay.epochDay, last: lastDay.epochDay };
  const isShown = ({ epochDay }: DateTime) => epochDay >= shown.first && epochDay <= shown.last;
  const movedHere = records.adjustments
    .filter(({ targetDate, originalDate }) => targetDate && isShown(targetDate) && !isShown(originalDate))
    .map(({ originalDate }) => originalDate.epochDay);
  const ruleDays = [shown, ...[...new Set(movedHere)].map(day => ({ first: day, last: day }))];
  const lessons = lessonsOfRules(records, ruleDays).filter(({ date }) => isShown(date));
  return joinedLessons(lessons.sort(compareLessons));
}

/** The lesson with this key, or the one that has it as a part, wherever it was moved. */
export function findCourseOccurrence(records: TermRecords, key: string): CourseOccurrence | null {
  const day = DateTime.parse(key.slice(key.lastIndexOf(':') + 1))?.epochDay;
  if (day === undefined) return null;
  const found = lessonsOfRules(records, [{ first: day, last: day }]).find(lesson => lesson.key === key);
  if (!found) return null;
  const ofItsDay = expandCourseOccurrences({ ...records, firstDay: found.date, lastDay: found.date });
  return ofItsDay.find(lesson => [lesson, ...(lesson.parts ?? [])].some(part => part.key === key)) ?? null;
}

/**
 * Joins lessons that follow one another: whoever has entered a double lesson period by period has one lesson all the
 * same.
 */
function joinedLessons(lessons: readonly CourseOccurrence[]): readonly CourseOccurrence[] {
  const joined: CourseOccurrence[][] = [];
  let ofDay: CourseOccurrence[][] = [];
  let day = Number.NaN;
  for (const lesson of lessons) {
    const { epochDay } = lesson.date;
    if (epochDay !== day) ofDay = [];
    day = epochDay;
    const before = ofDay.find(parts => goesOn(parts.at(-1), lesson));
    if (before) before.push(lesson);
    else {
      const parts = [lesson];
      ofDay.push(parts);
      joined.push(parts);
    }
  }
  return joined.flatMap(joinedLesson);
}

function goesOn(before: CourseOccurrence | undefined, lesson: CourseOccurrence): boolean {
  return (
    before?.course === lesson.course &&
    before.meeting.endPeriod + 1 === lesson.meeting.startPeriod &&
    before.location === lesson.location &&
    before.hasTime === lesson.hasTime &&
    (!lesson.hasTime || lesson.start.instant - before.end.instant <= longestBreak * 60_000) &&
    before.adjustment?.reason === lesson.adjustment?.reason &&
    before.adjustment?.keepReminders === lesson.adjustment?.keepReminders
  );
}

function joinedLesson(parts: readonly CourseOccurrence[]): readonly CourseOccurrence[] {
  const [first, last] = [parts[0], parts.at(-1)];
  if (!first || !last || first === last) return parts;
  const isHeld = (week: number) => parts.every(({ meeting }) => meeting.weekMask[week] === '1');
  const weekMask = Array.from(first.meeting.weekMask, (_, week) => (isHeld(week) ? '1' : '0')).join('');
  const meeting = first.meeting.copyWith({ endPeriod: last.meeting.endPeriod, weekMask });
  return [{ ...first, meeting, end: last.end, parts }];
}

/** The lessons that the rules of the courses place on these days. */
function lessonsOfRules(records: TermRecords, days: readonly DaySpan[]): CourseOccurrence[] {
  const { term, courses, adjustments, statutoryDays } = records;
  const { zone } = term;
  const momentOf = (date: DateTime, minutes: number) =>
    DateTime.inZone(zone.instantOfReading(date.reading + minutes * 60_000), zone);
  const coursesByUuid = new Map(courses.map(course => [course.uuid, course]));
  // Of two adjustments for one lesson the newer one holds, of two periods with one number the first.
  const adjustmentsByKey = new Map(
    adjustments
      .toSorted((a, b) => a.updatedAtMs - b.updatedAtMs)
      .map(each => {
        const course = coursesByUuid.get(each.courseUuid);
        const { uuid } = (course && ruleOfAdjusted(term, course, each)) ?? { uuid: each.meetingUuid };
        return [lessonKeyOf(each.courseUuid, uuid, each.originalDate), each];
      }),
  );
  const periods = new Map(term.periods.toReversed().map(period => [period.index, period]));

  const lessons: CourseOccurrence[] = [];
  for (const course of courses) {
    if (!course.enabled || course.timetableUuid !== term.uuid) continue;
    for (const rule of course.meetings) {
      for (const ruleDate of datesOfRule(term, rule, days)) {
        const key = lessonKeyOf(course.uuid, rule.uuid, ruleDate);
        const adjustment = adjustmentsByKey.get(key) ?? null;
        const isDayOff = course.skipHolidays && statutoryDays.statutoryDayMark(ruleDate) === '休';
        if (adjustment ? adjustment.action === 'cancel' : isDayOff) continue;

        const meeting = adjustment ? withPeriodsOf(rule, adjustment) : rule;
        const [first, last] = [periods.get(meeting.startPeriod), periods.get(meeting.endPeriod)];
        if (!first || !last) continue;
        const date = adjustment?.targetDate ?? ruleDate;
        const from = parseClockMinutes(first.timesOn(date).start);
        const to = parseClockMinutes(last.timesOn(date).end);
        const hasTime = from !== null && to !== null && from < to;
        lessons.push({
          key,
          course,
          meeting,
          ruleDate,
          date,
          hasTime,
          adjustment,
          start: momentOf(date, hasTime ? from : 0),
          end: momentOf(date, hasTime ? to : 0),
          location: adjustment?.targetLocation || meeting.location || course.defaultLocation,
        });
      }
    }
  }
  return lessons;
}

function datesOfRule(
  term: Timetable,
  { weekday, weekMask }: CourseMeeting,
  days: readonly DaySpan[],
): readonly DateTime[] {
  if (weekday < 1 || weekday > 7) return [];
  const { termStart, termEnd, firstWeekStart, weekStart, totalWeeks } = term;
  const inFirstWeek = firstWeekStart.epochDay + ((weekday - weekStart + 7) % 7);
  const weekOf = (day: number) => (day - inFirstWeek) / 7;
  const weeks = Math.min(totalWeeks, weekMask.length);
  const dates: DateTime[] = [];
  for (const { first, last } of days) {
    const firstWeek = Math.ceil(weekOf(Math.max(first, termStart.epochDay)));
    const lastWeek = Math.min(weeks - 1, Math.floor(weekOf(Math.min(last, termEnd.epochDay))));
    for (let week = firstWeek; week <= lastWeek; week++) {
      if (weekMask[week] === '1') dates.push(DateTime.ofEpochDay(inFirstWeek + week * 7));
    }
  }
  return dates;
}

function withPeriodsOf(
  meeting: CourseMeeting,
  { targetStartPeriod, targetEndPeriod }: CourseException,
): CourseMeeting {
  return meeting.copyWith({
    startPeriod: targetStartPeriod ?? undefined,
    endPeriod: targetEndPeriod ?? undefined,
  });
}

function compareLessons(a: CourseOccurrence, b: CourseOccurrence): number {
  return (
    a.date.epochDay - b.date.epochDay ||
    a.meeting.startPeriod - b.meeting.startPeriod ||
    Number(b.hasTime) - Number(a.hasTime) ||
    a.start.instant - b.start.instant ||
    compareTexts(a.course.name, b.course.name)
  );
}
