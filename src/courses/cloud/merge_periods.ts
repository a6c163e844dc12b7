import { type Apart, changedParts, mergeNamed } from '../../base/record/merge_named.ts';
import { idsOfPeriods } from '../data/named_periods.ts';
import { validatePeriodTimes } from '../data/period_times.ts';
import type { PeriodTime, Timetable } from '../data/timetable.ts';

/**
 * Merges the periods of a term that were changed here and elsewhere, and says which of them get the lessons of those
 * that are gone.
 */
export function mergePeriods(versions: Apart<Timetable>): Pick<Timetable, 'periods' | 'periodHeirs'> {
  const { mine, theirs } = versions;
  const [own, others, former] = [mine, theirs, versions.previous].map(unnumbered) as [
    Periods,
    Periods,
    Periods,
  ];
  const merged = mergeNamed(
    { mine: own, theirs: others, previous: former },
    {
      nameOf: ({ id }) => id,
      merge: period => period.theirs.copyWith(changedParts(period, [['name'], ['start', 'end', 'former']])),
    },
  );
  // Periods of two different days may overlap. Those of this device are then taken as a whole.
  const kept = isSound(merged) || !isSound(own) ? merged : own;
  const ids = new Set(kept.map(({ id }) => id));
  const heirs = [former, others, own].flatMap(periods =>
    periods.flatMap((period, at) => {
      const same = kept.find(
        ({ start, end }) => start !== '' && start === period.start && end === period.end,
      );
      const before = periods.slice(0, at).findLast(({ id }) => ids.has(id));
      const heir = same ?? before ?? kept[0];
      return heir ? [[period.id, heir.id] as const] : [];
    }),
  );
  const chosen = [theirs, mine].flatMap(term =>
    Object.entries(term.periodHeirs).filter(([, heir]) => ids.has(heir)),
  );
  const asTheirs = kept.map(({ id }) => id).join('\n') === others.map(({ id }) => id).join('\n');
  return {
    periods: kept.map((period, at) => {
      const { index = at + 1, idIndex = at + 1 } = (asTheirs && theirs.periods[at]) || {};
      return period.copyWith({ index, idIndex });
    }),
    periodHeirs: Object.fromEntries([...heirs, ...chosen].filter(([id]) => !ids.has(id))),
  };
}

type Periods = readonly PeriodTime[];

/** The periods with their ids, but without numbers: another number is no change. */
function unnumbered({ periods }: Timetable): Periods {
  const ids = idsOfPeriods(periods);
  return periods.map((period, at) => period.copyWith({ id: ids[at], index: 0, idIndex: 0 }));
}

/** Whether all periods have times that can be right, or none has any. */
function isSound(periods: Periods): boolean {
  const timed = periods.filter(({ hasTimes }) => hasTimes).length;
  return validatePeriodTimes(periods) === null && (timed === 0 || timed === periods.length);
}
