import type { Apart } from '../../base/record/merge_named.ts';
import { rootOfRule } from '../data/continued_rules.ts';
import type { CourseMeeting } from '../data/course.ts';

/**
 * Merges the lessons of one rule week by week, where both sides have changed some of its weeks: one side may have moved
 * them from some week on, the other has given them another room from a later one on. What one side has cancelled stays
 * cancelled. Null where the weeks do not match.
 */
export function mergeLessons(
  { mine, theirs, previous }: Apart<readonly CourseMeeting[]>,
  hasSameTime: (rule: CourseMeeting, other: CourseMeeting) => boolean,
): readonly CourseMeeting[] | null {
  const lengths = new Set([...mine, ...theirs].map(({ weekMask }) => weekMask.length));
  const [weeks = 0] = lengths;
  if (lengths.size > 1 || weeks === 0) return null;
  const merged: CourseMeeting[] = [];
  for (let week = 0; week < weeks; week++) {
    const [own, other, former] = [mine, theirs, previous].map(rules =>
      rules.find(({ weekMask }) => weekMask[week] === '1'),
    );
    if (former && !(own && other)) continue;
    const isMovedHere = own && !(former && hasSameTime(own, former));
    const lesson = (isMovedHere ? own : other) ?? own;
    if (!lesson) continue;
    const isRoomOfOwn = own && own.location !== former?.location;
    addWeek(merged, week, lesson.copyWith({ location: (isRoomOfOwn ? own : (other ?? lesson)).location }));
  }
  return merged.map(rule => rule.copyWith({ weekMask: rule.weekMask.padEnd(weeks, '0') }));
}

/** Adds the lesson of a week. Lessons that are alike share one rule. */
function addWeek(rules: CourseMeeting[], week: number, lesson: CourseMeeting): void {
  const alike = rules.findIndex(rule => contentOf(rule) === contentOf(lesson));
  const rule = rules[alike] ?? lesson.copyWith({ weekMask: '', uuid: freeUuid(rules, week, lesson) });
  const changed = rule.copyWith({ weekMask: `${rule.weekMask.padEnd(week, '0')}1` });
  rules.splice(alike < 0 ? rules.length : alike, 1, changed);
}

function freeUuid(rules: readonly CourseMeeting[], week: number, { uuid }: CourseMeeting): string {
  const isFree = (name: string) => rules.every(rule => rule.uuid !== name);
  const names = [uuid, `${rootOfRule(uuid)}~${week + 1}`];
  return names.find(isFree) ?? `${uuid}~${crypto.randomUUID()}`;
}

function contentOf({ weekday, startPeriod, endPeriod, location, unknownFields }: CourseMeeting): string {
  return JSON.stringify([weekday, startPeriod, endPeriod, location, unknownFields]);
}
