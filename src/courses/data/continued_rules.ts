import type { Course, CourseMeeting } from './course.ts';
import type { CourseException } from './course_exception.ts';
import type { Timetable } from './timetable.ts';

/**
 * The id for a rule that goes on with the lessons of another one from this week on. Two devices that change the same
 * lessons give it the same id, and adjustments of its lessons find it.
 */
export function continuedRuleUuid({ meetings }: Course, uuid: string, week: number): string {
  const name = `${uuid}~${week}`;
  return meetings.some(rule => rule.uuid === name) ? `${name}~${crypto.randomUUID()}` : name;
}

/** The id of the rule with which these lessons began. */
export function rootOfRule(uuid: string): string {
  return uuid.split('~', 1)[0] ?? uuid;
}

/** The rule that gives an adjusted lesson now: that which gave it then, or one that goes on with its lessons. */
export function ruleOfAdjusted(
  term: Timetable,
  { meetings }: Pick<Course, 'meetings'>,
  { meetingUuid, originalDate }: CourseException,
): CourseMeeting | null {
  const week = term.weekNumberOf(originalDate);
  const gives = (rule: CourseMeeting) =>
    rule.weekday === originalDate.weekday && rule.weekMask[week - 1] === '1';
  const own = meetings.find(({ uuid }) => uuid === meetingUuid) ?? null;
  if (own && gives(own)) return own;
  const root = rootOfRule(meetingUuid);
  return meetings.find(rule => rootOfRule(rule.uuid) === root && gives(rule)) ?? own;
}

/**
 * An adjustment after its course was changed: it counts for the lesson of the same week, on whatever day the rule has
 * that now.
 */
export function followLesson(
  term: Timetable,
  before: Pick<Course, 'meetings'>,
  { meetings }: Pick<Course, 'meetings'>,
  exception: CourseException,
): CourseException {
  const { originalDate } = exception;
  const rule = ruleOfAdjusted(term, before, exception);
  if (rule?.weekday !== originalDate.weekday) return exception;
  const week = term.weekNumberOf(originalDate);
  const successors = meetings.filter(
    ({ uuid, weekMask }) => rootOfRule(uuid) === rootOfRule(rule.uuid) && weekMask[week - 1] === '1',
  );
  const successor = successors.find(({ uuid }) => uuid === rule.uuid) ?? successors[0];
  if (!successor || (successor.uuid === rule.uuid && successor.weekday === rule.weekday)) return exception;
  const placeInWeek = (weekday: number) => (weekday - term.weekStart + 7) % 7;
  const daysLater = placeInWeek(successor.weekday) - placeInWeek(rule.weekday);
  return exception.copyWith({ meetingUuid: successor.uuid, originalDate: originalDate.addDays(daysLater) });
}

export function isAtSameTime(rule: CourseMeeting, other: CourseMeeting): boolean {
  return rule.weekday === other.weekday && hasSamePeriods(rule, other);
}

/**
 * Compares periods by their ids, or by their numbers where one of the rules comes from a version of the app that names
 * none.
 */
function hasSamePeriods(rule: CourseMeeting, other: CourseMeeting): boolean {
  return (['startPeriod', 'endPeriod'] as const).every(end => {
    const [id, otherId] = [rule, other].map(
      one => one.namedPeriods.find(({ index }) => index === one[end])?.id,
    );
    return id === undefined || otherId === undefined ? rule[end] === other[end] : id === otherId;
  });
}
