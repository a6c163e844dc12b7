import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { computeOverviewStats } from '../figures/overview_stats.ts';
import { recordNumber } from '../figures/record_number.ts';
import { typeName } from '../figures/type_name.ts';
import { unitOf } from '../figures/units.ts';
import { recordFacts } from './record_facts.ts';

interface Measured {
  readonly record: TrackerRecord;
  /** The value in the unit of the group. */
  readonly value: number;
}

/** Values that may be compared: of one kind, in one unit. */
export interface NumericGroup {
  readonly type: string;
  readonly unit: string;
  /** The values, that of the newest record first. */
  readonly entries: [Measured, ...Measured[]];
}

/** Groups the values of records that may be compared, the largest group first. */
export function numericGroupsOf(records: readonly TrackerRecord[]): readonly NumericGroup[] {
  const groups = new Map<string, NumericGroup>();
  for (const record of records) {
    const value = recordNumber(record);
    if (value === null) continue;
    const [type, unit] = [typeName(record), record.unit.trim()];
    const { kind, size } = unitOf(unit);
    const key = JSON.stringify([type, kind]);
    const group = groups.get(key);
    if (group) group.entries.push({ record, value: (value * size) / unitOf(group.unit).size });
    else groups.set(key, { type, unit, entries: [{ record, value }] });
  }
  return [...groups.values()].sort(
    (a, b) =>
      b.entries.length - a.entries.length || compareTexts(a.type, b.type) || compareTexts(a.unit, b.unit),
  );
}

export function groupFacts({ type, unit, entries }: NumericGroup) {
  const [latest] = entries;
  // Of several records with the same value, the newest one is named.
  const least = entries.reduce((a, b) => (b.value < a.value ? b : a));
  const most = entries.reduce((a, b) => (b.value > a.value ? b : a));
  return {
    type,
    unit,
    scope: 'allRecordsInGroup',
    count: entries.length,
    minValue: least.value,
    maxValue: most.value,
    ...ifFinite('avgValue', sumOf(entries) / entries.length),
    latestValue: latest.value,
    minRecord: recordFacts(least.record),
    maxRecord: recordFacts(most.record),
    latestRecord: recordFacts(latest.record),
  };
}

/** Compares the values of this week, month and year with those of the ones before. */
export function compareValues(group: NumericGroup, today: DateTime) {
  const stats = computeOverviewStats(
    group.entries.map(({ record }) => record),
    today,
  );
  return {
    week: { current: stats.thisWeekValue, previous: stats.lastWeekValue },
    month: { current: stats.thisMonthValue, previous: stats.lastMonthValue },
    year: { current: stats.thisYearValue, previous: stats.lastYearValue },
    ...(!stats.areStates && ifFinite('totalValue', sumOf(group.entries))),
    summary: groupFacts(group),
  };
}

function sumOf(entries: readonly Measured[]): number {
  return entries.reduce((sum, { value }) => sum + value, 0);
}

/** Leaves out a value that is no number: two huge ones may add up to none. */
function ifFinite<Name extends string>(name: Name, value: number): Partial<Record<Name, number>> {
  return Number.isFinite(value) ? ({ [name]: value } as Record<Name, number>) : {};
}
