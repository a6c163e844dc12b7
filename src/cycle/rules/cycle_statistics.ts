import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CyclePeriod } from './cycle_period.ts';
import { cycleLengthRange } from './cycle_settings.ts';

/** How many days a cycle or a period has lasted, with the day on which the period began. */
export interface CycleLengthEntry {
  readonly date: DateTime;
  readonly days: number;
}

type Series = readonly CycleLengthEntry[];

/** The lengths of cycles and periods, the oldest first. */
export interface CycleStatistics {
  /** Days from the start before to this one. */
  readonly cycleLengths: Series;
  /** Lengths of the periods that have ended. */
  readonly periodLengths: Series;
}

const mostEntries = 12;

/**
 * Works the figures out from all recorded periods. A gap so long that something was not recorded, or could not be, is
 * no cycle.
 */
export function cycleStatistics(periods: readonly CyclePeriod[]): CycleStatistics {
  const ordered = [...periods].sort((a, b) => a.start.daysSince(b.start));
  const cycleLengths = ordered
    .slice(1)
    .map(({ start }, index) => ({ date: start, days: start.daysSince(ordered[index]?.start ?? start) }))
    .filter(({ days }) => days <= cycleLengthRange.most);
  const periodLengths = ordered.flatMap(({ start, lengthDays }) =>
    lengthDays === null ? [] : { date: start, days: lengthDays },
  );
  return {
    cycleLengths: cycleLengths.slice(-mostEntries),
    periodLengths: periodLengths.slice(-mostEntries),
  };
}

export function averageDays(series: Series): number | null {
  return series.length === 0 ? null : series.reduce((sum, { days }) => sum + days, 0) / series.length;
}

export function rangeOfDays(series: Series): { readonly least: number; readonly most: number } | null {
  if (series.length === 0) return null;
  const days = series.map(entry => entry.days);
  return { least: Math.min(...days), most: Math.max(...days) };
}

/** By how many days the last cycle was longer than the one before. Null where a long gap lies between them. */
export function latestCycleChange({ cycleLengths }: CycleStatistics): number | null {
  const [last, before] = [cycleLengths.at(-1), cycleLengths.at(-2)];
  const isNext = last && before && last.date.daysSince(before.date) === last.days;
  return isNext ? last.days - before.days : null;
}

/** An average in words: "28 天", "28.5 天". */
export function formatAverageDays(average: number | null): string {
  if (average === null) return '—';
  const isWhole = Number.isInteger(average);
  return `${isWhole ? average : (Math.round(average * 10) / 10).toFixed(1)} 天`;
}

/** The dates of a period: "2024年12月28日 — 2025年1月3日". */
export function formatCyclePeriodDates({ start, end }: CyclePeriod): string {
  const last = !end ? '进行中' : end.year === start.year ? monthDayText(end) : dateText(end);
  return `${dateText(start)} — ${last}`;
}
