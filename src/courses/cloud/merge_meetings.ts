import { type Apart, changedParts, mergeNamed } from '../../base/record/merge_named.ts';
import type { CourseMeeting } from '../data/course.ts';
import { adaptWeekMask } from '../data/week_mask.ts';

/**
 * The rules of a course that was changed here and elsewhere. Where both have given the same rule another time, all are as
 * they are here: parts of two plans would place lessons twice. New numbers of its periods are no other time, nor are the
 * weeks that its term has gained or lost.
 */
export function mergeMeetings(versions: Apart<readonly CourseMeeting[]>): readonly CourseMeeting[] {
  const { mine, theirs, previous } = versions;
  const isDisputed = previous.some(before => {
    const [here, there] = [mine, theirs].map(rules => rules.find(({ uuid }) => uuid === before.uuid));
    const isMovedOnBoth = !hasSameTime(here, before) && !hasSameTime(there, before);
    return isMovedOnBoth && !hasSameTime(here, there);
  });
  if (isDisputed) return mine;
  return mergeNamed(versions, {
    nameOf: ({ uuid }) => uuid,
    isSame: (rule, before) => hasSameTime(rule, before) && rule.location === before.location,
    merge: mergeRule,
  });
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
  return (
    rule.weekday === other.weekday &&
    hasSameWeeks(rule.weekMask, other.weekMask) &&
    hasSamePeriods(rule, other)
  );
}

function hasSameWeeks(mask: string, other: string): boolean {
  const length = Math.min(mask.length, other.length);
  return mask.slice(0, length) === other.slice(0, length);
}

/** By their numbers where one of both comes from a version of the app that names none. */
function hasSamePeriods(rule: CourseMeeting, other: CourseMeeting): boolean {
  return (['startPeriod', 'endPeriod'] as const).every(end => {
    const [id, otherId] = [rule, other].map(
      one => one.namedPeriods.find(({ index }) => index === one[end])?.id,
    );
    return id === undefined || otherId === undefined ? rule[end] === other[end] : id === otherId;
  });
}
