import type { DateTime } from '../../base/time/date_time.ts';
import { weekColumnOfDate } from '../../calendar_core/days/weeks.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordAge, recordSpanDays } from './record_days.ts';
import { numericUnitsOf, recordNumber } from './record_number.ts';

const periods = ['thisWeek', 'thisMonth', 'thisYear', 'lastWeek', 'lastMonth', 'lastYear'] as const;
type Period = (typeof periods)[number];

/** Sums and averages are texts with one decimal, as they are shown. */
export interface OverviewStats
  extends Readonly<Record<Period, number>>,
    Readonly<Record<`${Period}Value`, string>> {
  readonly count: number;
  readonly recordDays: number;
  /** Days for each day with a record. */
  readonly avgFrequency: string;
  /** All values are "0.0" unless they have the same unit. */
  readonly totalValue: string;
  readonly unit: string;
  readonly canShowNumericStats: boolean;
  readonly hasMixedUnits: boolean;
}

/**
 * How an item is doing, by its records, the newest first. This week begins on the day `weekStart`; without one, weeks are
 * the last seven days and the seven before.
 */
export function computeOverviewStats(
  records: readonly TrackerRecord[],
  today: DateTime,
  weekStart?: number,
): OverviewStats {
  const daysOfWeek = weekStart === undefined ? 7 : weekColumnOfDate(today, weekStart) + 1;
  const units = numericUnitsOf(records);
  const canShowNumericStats = units.size === 1;
  const counts = { thisWeek: 0, thisMonth: 0, thisYear: 0, lastWeek: 0, lastMonth: 0, lastYear: 0 };
  const values = { ...counts };
  const days = new Set<number>();
  let total = 0;
  for (const record of records) {
    const value = canShowNumericStats ? (recordNumber(record) ?? 0) : 0;
    total += value;
    if (record.hasDay) days.add(record.epochDay);
    for (const period of periodsOf(record, today, daysOfWeek)) {
      counts[period]++;
      values[period] += value;
    }
  }
  const span = recordSpanDays(records.filter(({ hasDay }) => hasDay));
  const frequency = days.size > 0 ? Math.max(span, 1) / days.size : 0;
  return {
    count: records.length,
    recordDays: days.size,
    avgFrequency: figure(frequency),
    totalValue: figure(total),
    unit: canShowNumericStats ? ([...units][0] ?? '') : '',
    canShowNumericStats,
    hasMixedUnits: units.size > 1,
    ...counts,
    thisWeekValue: figure(values.thisWeek),
    thisMonthValue: figure(values.thisMonth),
    thisYearValue: figure(values.thisYear),
    lastWeekValue: figure(values.lastWeek),
    lastMonthValue: figure(values.lastMonth),
    lastYearValue: figure(values.lastYear),
  };
}

/** So many days of this week have begun. */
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

/** Small remains of a sum would else read -0.0. */
function figure(value: number): string {
  return value.toFixed(1).replace(/^-(0\.0)$/, '$1');
}
