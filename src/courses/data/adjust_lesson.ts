import type { DateTime } from '../../base/time/date_time.ts';
import { continuedRuleUuid, isAtSameTime, rootOfRule, ruleOfAdjusted } from './continued_rules.ts';
import type { Course, CourseMeeting } from './course.ts';
import type { CourseEdit } from './course_edit.ts';
import { CourseException, type CourseExceptionAction, lessonKeyOf } from './course_exception.ts';
import type { NamedPeriod } from './named_periods.ts';
import type { Timetable } from './timetable.ts';
import { splitWeekMask } from './week_mask.ts';

/** Which lessons an adjustment concerns: 仅本次, 今后 or 整门课程. */
export type CourseAdjustmentScope = 'occurrence' | 'future' | 'wholeCourse';

/** One lesson, as the timetable shows it. */
export interface AdjustedLesson {
  readonly course: Pick<Course, 'uuid'>;
  readonly meeting: Pick<CourseMeeting, 'uuid'>;
  /** The day on which its rule places the lesson. */
  readonly ruleDate: DateTime;
  /** The day on which it is held. */
  readonly date: DateTime;
  /** The lessons that this one is made of, each with a rule of its own. */
  readonly parts?: readonly LessonPart[];
}

interface LessonPart extends AdjustedLesson {
  readonly meeting: Pick<CourseMeeting, 'uuid' | 'startPeriod' | 'endPeriod'>;
}

/** How a lesson is adjusted. What is left out stays as its rule has it. */
export interface LessonAdjustment {
  readonly scope: CourseAdjustmentScope;
  readonly action: CourseExceptionAction;
  readonly targetDate?: DateTime | undefined;
  readonly targetPeriods?: readonly [first: number, last: number] | undefined;
  /** The periods that these numbers mean. Without it, those that have them now. */
  readonly namedPeriods?: readonly NamedPeriod[] | undefined;
  readonly targetLocation?: string | undefined;
  readonly reason?: string | undefined;
  readonly keepReminders?: boolean | undefined;
}

/** A lesson with what is stored of it: its rule, and the adjustments of all lessons that the rule gives. */
interface StoredLesson {
  readonly day: DateTime;
  readonly term: Timetable;
  readonly course: Course;
  readonly meeting: CourseMeeting;
  readonly exceptions: readonly CourseException[];
}

/** Moves or cancels a lesson. False when it does not exist any more. */
export function adjustLesson(
  edit: CourseEdit,
  lesson: AdjustedLesson,
  adjustment: LessonAdjustment,
): boolean {
  if (adjustment.scope === 'wholeCourse' && adjustment.action === 'cancel') {
    const course = findLesson(edit, lesson)?.course;
    if (course) edit.saveCourse(course.copyWith({ enabled: false }));
    return course !== undefined;
  }
  const { parts } = lesson;
  if (!parts) return adjustPart(edit, lesson, adjustment);
  const adjustments = adjustmentsOfParts(parts, adjustment);
  return parts.filter((part, at) => adjustPart(edit, part, adjustments[at] ?? adjustment)).length > 0;
}

/**
 * Shares the new periods among the parts of a lesson. Each stays as long as it is while there are periods left; the
 * last one has the rest.
 */
function adjustmentsOfParts(
  parts: readonly LessonPart[],
  adjustment: LessonAdjustment,
): readonly LessonAdjustment[] {
  const { targetPeriods, ...others } = adjustment;
  if (!targetPeriods) return parts.map(() => adjustment);
  let [first, last] = targetPeriods;
  return parts.map(({ meeting: { startPeriod, endPeriod } }, at) => {
    if (first > last) return { scope: others.scope, action: 'cancel', reason: others.reason };
    const end = at === parts.length - 1 ? last : Math.min(last, first + endPeriod - startPeriod);
    const periods = [first, end] as const;
    first = end + 1;
    return { ...others, targetPeriods: periods };
  });
}

function adjustPart(edit: CourseEdit, lesson: AdjustedLesson, adjustment: LessonAdjustment): boolean {
  const stored = findLesson(edit, lesson);
  if (!stored) return false;
  if (adjustment.scope === 'occurrence') edit.saveException(exceptionOf(stored, adjustment));
  else {
    const week = adjustment.scope === 'future' ? stored.term.weekNumberOf(lesson.ruleDate) : 1;
    changeRules(edit, stored, week, { ...adjustment, targetDate: adjustment.targetDate ?? lesson.date });
  }
  return true;
}

function findLesson(
  edit: CourseEdit,
  { course: { uuid }, meeting, ruleDate }: AdjustedLesson,
): StoredLesson | null {
  const course = edit.findCourse(uuid);
  const term = edit.findTimetable(course?.timetableUuid ?? '');
  const rule = course?.meetings.find(one => one.uuid === meeting.uuid);
  if (!course || !term || !rule) return null;
  const exceptions = edit.exceptionsOf(course).filter(one => ruleOfAdjusted(term, course, one) === rule);
  return { day: ruleDate, term, course, meeting: rule, exceptions };
}

/** The record of an adjustment, which takes the place of an earlier one of the same lesson. */
function exceptionOf(
  { day, course, meeting, exceptions }: StoredLesson,
  adjustment: LessonAdjustment,
): CourseException {
  const [targetStartPeriod, targetEndPeriod] = adjustment.targetPeriods ?? [];
  const present = exceptions.findLast(({ originalDate }) => originalDate.isSameDay(day));
  return new CourseException({
    ...adjustment,
    uuid: present?.uuid ?? lessonKeyOf(course.uuid, meeting.uuid, day),
    timetableUuid: course.timetableUuid,
    courseUuid: course.uuid,
    meetingUuid: meeting.uuid,
    originalDate: day,
    targetStartPeriod,
    targetEndPeriod,
    unknownFields: present?.unknownFields,
  });
}

/**
 * Adjusts the lessons from a week on. The weeks before it keep their rules; the others get new ones or, cancelled,
 * none.
 */
function changeRules(
  edit: CourseEdit,
  { day, term, course, meeting, exceptions }: StoredLesson,
  week: number,
  { action, targetDate, targetPeriods, namedPeriods = [], targetLocation = '' }: LessonAdjustment,
): void {
  const time = meeting.copyWith({
    weekday: targetDate?.weekday,
    ...(targetPeriods && { startPeriod: targetPeriods[0], endPeriod: targetPeriods[1], namedPeriods }),
  });
  const { weekday, startPeriod, endPeriod } = time;
  const changes = {
    ...(!isAtSameTime(time, meeting) && { weekday, startPeriod, endPeriod, namedPeriods: time.namedPeriods }),
    location: targetLocation.trim() || undefined,
  };
  // Some of these lessons may have another rule since an earlier change.
  const former = course.meetings.filter(({ uuid }) => rootOfRule(uuid) === rootOfRule(meeting.uuid));
  const rules = former.flatMap(rule => {
    const [before, from] = splitWeekMask(rule.weekMask, week, term.totalWeeks);
    // Adjustments know their lesson by its rule, which keeps its id where it changes as a whole.
    const uuid = before.includes('1') ? continuedRuleUuid(course, rule.uuid, week) : rule.uuid;
    const earlier = rule.copyWith({ weekMask: before });
    return action === 'cancel' ? earlier : [earlier, rule.copyWith({ ...changes, uuid, weekMask: from })];
  });
  const held = joinAlike(rules.filter(({ weekMask }) => weekMask.includes('1')));
  const meetings = course.meetings.flatMap(rule =>
    rule === former[0] ? held : former.includes(rule) ? [] : rule,
  );
  const ofThisDay = exceptions.find(({ originalDate }) => originalDate.isSameDay(day));
  if (ofThisDay) edit.delete(ofThisDay.uuid);
  // When no lesson is left, one rule stays without weeks: the form of a course needs a rule, and is not saved before
  // that has weeks.
  edit.saveCourse(course.copyWith({ meetings: meetings.length > 0 ? meetings : rules.slice(0, 1) }));
}

/** Joins rules that differ only in their weeks. */
function joinAlike(rules: readonly CourseMeeting[]): readonly CourseMeeting[] {
  return rules.flatMap(rule => {
    const alike = rules.filter(other => isAtSameTime(rule, other) && rule.location === other.location);
    if (alike[0] !== rule) return [];
    const isHeld = (week: number) => alike.some(({ weekMask }) => weekMask[week] === '1');
    return rule.copyWith({
      weekMask: Array.from(rule.weekMask, (_, at) => (isHeld(at) ? '1' : '0')).join(''),
    });
  });
}
