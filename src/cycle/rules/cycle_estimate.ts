import type { DateTime } from '../../base/time/date_time.ts';
import type { CyclePeriod } from './cycle_period.ts';
import { type CycleSettings, cycleLengthRange, periodLengthRange } from './cycle_settings.ts';
import { isIntegerWithin } from './cycle_values.ts';

export type CycleEstimateStatus =
  /** No period is recorded. */
  | 'empty'
  | 'paused'
  /** The records contradict each other, or something is missing. */
  | 'incomplete'
  /** The cycles differ too much. */
  | 'variable'
  /** The period is late by more than two weeks. */
  | 'overdue'
  /** The estimate goes by the settings, since there are too few cycles. */
  | 'preliminary'
  | 'estimated';

interface EstimateFields {
  readonly status: CycleEstimateStatus;
  readonly cycleLength: number;
  readonly periodLength: number;
  readonly currentStart?: DateTime | null;
  readonly projectedEnd?: DateTime | null;
  readonly nextStart?: DateTime | null;
  /** On how many days before and after `nextStart` the period may begin as well. */
  readonly window?: number;
}

interface ProjectedPeriod {
  /** The place in the row of expected periods: 0 for the next one. */
  readonly index: number;
  readonly start: DateTime;
  readonly end: DateTime;
}

const projectedCount = 3;
const daysFromOvulation = 14;

/** When the next periods are expected. */
export class CycleEstimate {
  readonly status: CycleEstimateStatus;
  /** The days from one start to the next. */
  readonly cycleLength: number;
  readonly periodLength: number;
  /** The start of the period in progress, with the day on which it should end. Null from that day on. */
  readonly currentStart: DateTime | null;
  readonly projectedEnd: DateTime | null;
  /** When the next period should begin. Null when nothing can be said of it; then so are the two that follow. */
  readonly nextStart: DateTime | null;
  readonly earliestStart: DateTime | null;
  readonly latestStart: DateTime | null;

  constructor(values: EstimateFields) {
    const { nextStart = null, window = 0 } = values;
    this.status = values.status;
    this.cycleLength = values.cycleLength;
    this.periodLength = values.periodLength;
    this.currentStart = values.currentStart ?? null;
    this.projectedEnd = values.projectedEnd ?? null;
    this.nextStart = nextStart;
    this.earliestStart = nextStart?.addDays(-window) ?? null;
    this.latestStart = nextStart?.addDays(window) ?? null;
  }

  get projectedPeriods(): readonly ProjectedPeriod[] {
    const { nextStart, cycleLength, periodLength } = this;
    if (!nextStart) return [];
    return Array.from({ length: projectedCount }, (_, index) => {
      const start = nextStart.addDays(index * cycleLength);
      return { index, start, end: start.addDays(periodLength - 1) };
    });
  }

  get ovulationDay(): DateTime | null {
    return this.nextStart?.addDays(-daysFromOvulation) ?? null;
  }

  /** Whether the next period may begin on this day. */
  mayStartOn(day: DateTime): boolean {
    const { earliestStart, latestStart } = this;
    if (!earliestStart || !latestStart) return false;
    return day.daysSince(earliestStart) >= 0 && latestStart.daysSince(day) >= 0;
  }
}

/** How many of the last cycles and periods tell what is usual. */
const mostRecords = 6;
const latestDelay = 14;
const greatestDifference = 14;

/** Estimates the next periods from those that are recorded, in any order. */
export function estimateCycle(
  periods: readonly CyclePeriod[],
  settings: CycleSettings,
  today: DateTime,
): CycleEstimate {
  const ordered = [...periods].sort((a, b) => a.start.daysSince(b.start));
  const cycles = recentCycles(ordered);
  const validCycles = cycles.filter(isValidCycle);
  const lengths = ordered
    .map(({ lengthDays }) => lengthDays)
    .filter(days => isIntegerWithin(days, periodLengthRange.least, periodLengthRange.most))
    .slice(-mostRecords);
  const hasCycles = validCycles.length >= 2;
  const cycleLength = hasCycles ? medianDays(validCycles) : settings.cycleLength;
  const periodLength = lengths.length > 0 ? medianDays(lengths) : settings.periodLength;
  const usual = { cycleLength, periodLength };

  const latest = ordered.at(-1);
  if (!latest) return new CycleEstimate({ ...usual, status: 'empty' });
  if (settings.predictionPaused) return new CycleEstimate({ ...usual, status: 'paused' });
  if (!isConsistent(ordered)) return new CycleEstimate({ ...usual, status: 'incomplete' });

  const projectedEnd = latest.end ? null : latest.start.addDays(periodLength - 1);
  const isGoingOn = projectedEnd !== null && projectedEnd.daysSince(today) > 0;
  const known = { ...usual, ...(isGoingOn && { currentStart: latest.start, projectedEnd }) };
  if (validCycles.length < cycles.length) return new CycleEstimate({ ...known, status: 'incomplete' });
  const difference = hasCycles ? Math.max(...validCycles) - Math.min(...validCycles) : 0;
  if (difference > greatestDifference) return new CycleEstimate({ ...known, status: 'variable' });
  const nextStart = latest.start.addDays(cycleLength);
  if (latest.lastDay(today).daysSince(nextStart) >= 0) {
    return new CycleEstimate({ ...known, status: 'incomplete' });
  }
  if (today.daysSince(nextStart) > latestDelay) return new CycleEstimate({ ...known, status: 'overdue' });
  if (!hasCycles) return new CycleEstimate({ ...known, status: 'preliminary', nextStart, window: 3 });
  const window = Math.min(Math.max(Math.floor((difference + 1) / 2), 2), 7);
  return new CycleEstimate({ ...known, status: 'estimated', nextStart, window });
}

/** The middle one of these numbers; of two in the middle their mean, with halves rounded up. */
export function medianDays(days: readonly number[]): number {
  const ordered = [...days].sort((a, b) => a - b);
  const half = Math.floor(ordered.length / 2);
  const upper = ordered[half] ?? 0;
  return ordered.length % 2 === 1 ? upper : Math.round(((ordered[half - 1] ?? 0) + upper) / 2);
}

/**
 * The cycles after the last long gap, in which something was not recorded: it would end the estimates for half a year.
 */
function recentCycles(ordered: readonly CyclePeriod[]): readonly number[] {
  const cycles = ordered.slice(1).map(({ start }, index) => start.daysSince(ordered[index]?.start ?? start));
  const lastGap = cycles.findLastIndex(days => days > cycleLengthRange.most);
  return cycles.slice(lastGap + 1).slice(-mostRecords);
}

function isValidCycle(days: number): boolean {
  return isIntegerWithin(days, cycleLengthRange.least, cycleLengthRange.most);
}

/** Whether each period has ended before the next one begins. */
function isConsistent(ordered: readonly CyclePeriod[]): boolean {
  return ordered.every(({ end }, index) => {
    const next = ordered[index + 1];
    return !next || (end !== null && next.start.daysSince(end) > 0);
  });
}
