import { type Apart, changedParts, mergeNamed } from '../../../base/record/merge_named.ts';
import { isCountedKind, newKindId, type ShiftKind } from './shift_kind.ts';
import { cycleOf, type ShiftPlan } from './shift_plan.ts';

const kindParts = [['name', 'skip'], ['start', 'end'], ['color'], ['index']] as const;

/**
 * Joins a plan that was changed in two places. What was changed here stays, the rest is taken over: each kind and each
 * single day by itself.
 */
export function mergePlan(versions: Apart<ShiftPlan>): ShiftPlan {
  const { theirs, previous } = versions;
  const mine = withOwnKinds(versions);
  const dateWorkMap = mergeDays({ mine, theirs, previous });
  const kinds = mergeNamed(
    { mine: placedKinds(mine), theirs: placedKinds(theirs), previous: placedKinds(previous) },
    {
      nameOf: ({ id }) => id,
      merge: kind => kind.theirs.copyWith(changedParts(kind, kindParts)),
    },
  );
  // Whoever has given a day a deleted shift keeps it there, though it takes no turns any more.
  const used = new Set(dateWorkMap.values());
  const deleted = [...mine.workList, ...theirs.workList].filter(
    ({ id }, at, all) =>
      used.has(id) && !kinds.some(kind => kind.id === id) && all.findIndex(kind => kind.id === id) === at,
  );
  return theirs.copyWith({
    ...changedParts({ mine, previous }, [['name'], ['enable']]),
    ...mergeRange(versions),
    workList: numbered([...kinds, ...deleted.map(kind => kind.copyWith({ index: 0 }))]),
    dateWorkMap,
  });
}

/** Whether somebody has changed the plan. It does not count that another one was put on the calendar in its place. */
export function isEdited(mine: ShiftPlan, previous: ShiftPlan): boolean {
  const contentOf = (plan: ShiftPlan) => JSON.stringify(plan.copyWith({ enable: false }).toCloudData());
  return (mine.enable && !previous.enable) || contentOf(mine) !== contentOf(previous);
}

/**
 * Gives new kinds of this device another id where the other one has given theirs to another kind. Their days go along.
 */
function withOwnKinds({ mine, theirs, previous }: Apart<ShiftPlan>): ShiftPlan {
  const others = new Map(theirs.workList.map(kind => [kind.id, kind]));
  const taken = mine.workList.filter(kind => {
    const isNew = !previous.workList.some(({ id }) => id === kind.id);
    return isNew && isCountedKind(kind) && others.get(kind.id)?.saysSameAs(kind) === false;
  });
  if (taken.length === 0) return mine;
  const ids = new Map(taken.map(({ id }) => [id, newKindId()]));
  const idOf = (id: number) => ids.get(id) ?? id;
  return mine.copyWith({
    workList: mine.workList.map(kind => kind.copyWith({ id: idOf(kind.id) })),
    dateWorkMap: new Map([...mine.dateWorkMap].map(([day, id]) => [day, idOf(id)])),
  });
}

/**
 * The range of the plan. One end of each could make a range that ends before it starts: then both are taken from one
 * side.
 */
function mergeRange(versions: Apart<ShiftPlan>) {
  const { start, end } = { ...versions.theirs, ...changedParts(versions, [['start'], ['end']]) };
  if (start && end && end.daysSince(start) >= 0) return { start, end };
  return changedParts(versions, [['start', 'end', 'impossibleDates']]);
}

function mergeDays({ mine, theirs, previous }: Apart<ShiftPlan>): ReadonlyMap<string, number> {
  const days = new Map(theirs.dateWorkMap);
  for (const day of new Set([...previous.dateWorkMap.keys(), ...mine.dateWorkMap.keys()])) {
    const kind = mine.dateWorkMap.get(day);
    if (kind === previous.dateWorkMap.get(day)) continue;
    if (kind === undefined) days.delete(day);
    else days.set(day, kind);
  }
  return days;
}

/**
 * The kinds in the order in which they take turns, without their places, which follow from the order: a new number is
 * no change of a kind.
 */
function placedKinds({ workList }: ShiftPlan): readonly ShiftKind[] {
  const cycle = [...cycleOf(workList)];
  return workList.map(kind =>
    kind.index >= 1 ? (cycle.shift() ?? kind).copyWith({ index: 1 }) : kind.copyWith({ index: 0 }),
  );
}

function numbered(kinds: readonly ShiftKind[]): readonly ShiftKind[] {
  let count = 0;
  return kinds.map(kind => (kind.index > 0 ? kind.copyWith({ index: ++count }) : kind));
}
