import { type Apart, changedParts, mergeNamed } from '../../base/record/merge_named.ts';
import { isAtSameTime, rootOfRule } from '../data/continued_rules.ts';
import type { CourseMeeting } from '../data/course.ts';
import { adaptWeekMask } from '../data/week_mask.ts';
import { mergeLessons } from './merge_lessons.ts';

/**
 * The rules of a course that was changed here and elsewhere. Where both have given the same lessons another time and added
 * others, all are as they are here: parts of two plans would place lessons twice. New numbers of its periods are no other
 * time, nor are the weeks that its term has gained or lost.
 */
export function mergeMeetings(versions: Apart<readonly CourseMeeting[]>): readonly CourseMeeting[] {
  const { mine, theirs, previous } = versions;
  const known = new Set(previous.map(({ uuid }) => rootOfRule(uuid)));
  const roots = new Set([...known].filter(root => isDisputed(rulesOf(versions, root))));
  const areTwoPlans = [mine, theirs].every(rules => rules.some(({ uuid }) => !known.has(rootOfRule(uuid))));
  if (roots.size > 0 && areTwoPlans) return mine;
  const merged: CourseMeeting[] = [];
  for (const root of roots) {
    const lessons = mergeLessons(rulesOf(versions, root), isAtSameTime);
    if (!lessons) return mine;
    merged.push(...lessons);
  }
  const isOther = ({ uuid }: CourseMeeting) => !roots.has(rootOfRule(uuid));
  const others = mergeNamed(
    { mine: mine.filter(isOther), theirs: theirs.filter(isOther), previous: previous.filter(isOther) },
    {
      nameOf: ({ uuid }) => uuid,
      isSame: (rule, before) => hasSameTime(rule, before) && rule.location === before.location,
      merge: mergeRule,
    },
  );
  const all = [...merged, ...others];
  // Where all lessons are cancelled, one rule stays without weeks.
  return all.length > 0 || roots.size === 0
    ? all
    : previous.slice(0, 1).map(rule => rule.copyWith({ weekMask: '' }));
}

/** The rule with this name and those that go on with its lessons, on each side. */
function rulesOf(
  { mine, theirs, previous }: Apart<readonly CourseMeeting[]>,
  root: string,
): Apart<readonly CourseMeeting[]> {
  const isMeant = ({ uuid }: CourseMeeting) => rootOfRule(uuid) === root;
  return { mine: mine.filter(isMeant), theirs: theirs.filter(isMeant), previous: previous.filter(isMeant) };
}

/** Whether both sides have given the lessons of a rule other times. */
function isDisputed({ mine, theirs, previous }: Apart<readonly CourseMeeting[]>): boolean {
  const areSame = (rules: readonly CourseMeeting[], others: readonly CourseMeeting[]) =>
    rules.length === others.length &&
    rules.every(rule =>
      hasSameTime(
        rule,
        others.find(({ uuid }) => uuid === rule.uuid),
      ),
    );
  return !areSame(mine, previous) && !areSame(theirs, previous) && !areSame(mine, theirs);
}

function mergeRule(versions: Apart<CourseMeeting>): CourseMeeting {
  const { mine, theirs, previous } = versions;
  const isMovedThere = hasSameTime(mine, previous) && !hasSameTime(theirs, previous);
  const { weekday, startPeriod, endPeriod, namedPeriods } = isMovedThere ? theirs : mine;
  return theirs.copyWith({
    ...{ weekday, startPeriod, endPeriod, namedPeriods },
    weekMask: mergeWeeks(mine.weekMask, theirs.weekMask, previous.weekMask),
    ...changedParts(versions, [['location']]),
  });
}

/** The weeks that one side has chosen, in a term that may have become longer or shorter on the other. */
function mergeWeeks(mine: string, theirs: string, previous: string): string {
  const isChosenHere = !hasSameWeeks(mine, previous);
  const [weeks, other] = isChosenHere ? [mine, theirs] : [theirs, mine];
  if (other.length === previous.length || (isChosenHere && mine.length !== previous.length)) return weeks;
  const goesOn = other === adaptWeekMask(previous, other.length, true);
  return adaptWeekMask(weeks, other.length, goesOn);
}

function hasSameTime(rule?: CourseMeeting, other?: CourseMeeting): boolean {
  if (!rule || !other) return rule === other;
  return hasSameWeeks(rule.weekMask, other.weekMask) && isAtSameTime(rule, other);
}

function hasSameWeeks(mask: string, other: string): boolean {
  const length = Math.min(mask.length, other.length);
  return mask.slice(0, length) === other.slice(0, length);
}
