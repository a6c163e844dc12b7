import type { DateTime } from '../../base/time/date_time.ts';
import { weekColumnOfDate } from '../../calendar_core/days/weeks.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordAge, recordSpanDays } from './record_days.ts';
import { type NumbersOfRecords, numbersIn, numbersText, numericUnitsOf, summedUp } from './record_number.ts';

const periods = ['thisWeek', 'thisMonth', 'thisYear', 'lastWeek', 'lastMonth', 'lastYear'] as const;
type Period = (typeof periods)[number];

/** The summary of an item. Sums and averages are texts with one decimal, as they are shown. */
export interface OverviewStats
  extends Readonly<Record<Period, number>>,
    Readonly<Record<`${Period}Value`, string>> {
  readonly count: number;
  readonly recordDays: number;
  /** How many days there are for each day with a record. */
  readonly avgFrequency: string;
  /** All values are "0.0" unless they have the same unit. */
  readonly totalValue: string;
  /** Whether all values are means, or `noValue`. */
  readonly areStates: boolean;
  readonly unit: string;
  readonly canShowNumericStats: boolean;
  readonly hasMixedUnits: boolean;
}

/**
 * Sums up how an item is doing, by its records, the newest first. This week begins on the day `weekStart`; without one,
 * weeks are the last seven days and the seven before.
 */
export function computeOverviewStats(
  records: readonly TrackerRecord[],
  today: DateTime,
  weekStart?: number,
): OverviewStats {
  const daysOfWeek = weekStart === undefined ? 7 : weekColumnOfDate(today, weekStart) + 1;
  const [unit, ...others] = numericUnitsOf(records);
  const canShowNumericStats = unit !== undefined && others.length === 0;
  const numbers = canShowNumericStats ? numbersIn(unit, records) : null;
  /** The places of the records in each period. */
  const places: Readonly<Record<Period, number[]>> = {
    thisWeek: [],
    thisMonth: [],
    thisYear: [],
    lastWeek: [],
    lastMonth: [],
    lastYear: [],
  };
  const days = new Set<number>();
  for (const [place, record] of records.entries()) {
    if (record.hasDay) days.add(record.epochDay);
    for (const period of periodsOf(record, today, daysOfWeek)) places[period].push(place);
  }
  const span = recordSpanDays(records.filter(({ hasDay }) => hasDay));
  const frequency = days.size > 0 ? Math.max(span, 1) / days.size : 0;
  const count = (period: Period) => places[period].length;
  const value = (period: Period) => valueText(numbers, places[period]);
  return {
    count: records.length,
    recordDays: days.size,
    avgFrequency: figure(frequency),
    totalValue: valueText(numbers, [...records.keys()]),
    unit: canShowNumericStats ? unit : '',
    canShowNumericStats,
    hasMixedUnits: others.length > 0,
    areStates: numbers?.areStates === true,
    thisWeek: count('thisWeek'),
    thisMonth: count('thisMonth'),
    thisYear: count('thisYear'),
    lastWeek: count('lastWeek'),
    lastMonth: count('lastMonth'),
    lastYear: count('lastYear'),
    thisWeekValue: value('thisWeek'),
    thisMonthValue: value('thisMonth'),
    thisYearValue: value('thisYear'),
    lastWeekValue: value('lastWeek'),
    lastMonthValue: value('lastMonth'),
    lastYearValue: value('lastYear'),
  };
}

/** The sum of the records in these places, or their mean: 72.5, 132.0/84.5. */
function valueText(numbers: NumbersOfRecords | null, places: readonly number[]): string {
  return numbers ? numbersText(summedUp(numbers, places), figure) : figure(0);
}

/** The periods to which a record belongs. `daysOfWeek`: so many days of this week have begun. */
function periodsOf(record: TrackerRecord, today: DateTime, daysOfWeek: number): readonly Period[] {
  const age = recordAge(record, today);
  const years = today.year - record.year;
  const months = years * 12 + today.month - record.month;
  const isIn: Readonly<Record<Period, boolean>> = {
    thisWeek: age >= 0 && age < daysOfWeek,
    thisMonth: months === 0,
    thisYear: years === 0,
    lastWeek: age >= daysOfWeek && age < daysOfWeek + 7,
    lastMonth: months === 1,
    lastYear: years === 1,
  };
  return periods.filter(period => isIn[period]);
}

/** Writes a number with one decimal. Small remains of a sum would otherwise read -0.0. */
function figure(value: number): string {
  return value.toFixed(1).replace(/^-(0\.0)$/, '$1');
}
