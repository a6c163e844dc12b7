import type { Course, CourseMeeting } from './course.ts';
import type { CourseException } from './course_exception.ts';
import type { Timetable } from './timetable.ts';

/**
 * For the rule that goes on with the lessons of another one from this week on. Two devices that change the same lessons
 * give it the same name, and adjustments of its lessons find it.
 */
export function continuedRuleUuid({ meetings }: Course, uuid: string, week: number): string {
  const name = `${uuid}~${week}`;
  return meetings.some(rule => rule.uuid === name) ? `${name}~${crypto.randomUUID()}` : name;
}

/** The rule with which its lessons began. */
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
