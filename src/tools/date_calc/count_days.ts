import { DateTime } from '../../base/time/date_time.ts';
import { requireCalcDate } from './calc_dates.ts';
import type { WorkdayRules } from './workday_rules.ts';

/** What counts of a range, in the order of the menu: both ends, one of them, or none. */
export const countBases = {
  both: { label: '起止日均计入', countsStart: true, countsEnd: true },
  excludeStart: { label: '不计起始日', countsStart: false, countsEnd: true },
  excludeEnd: { label: '不计结束日', countsStart: true, countsEnd: false },
  neither: { label: '起止日均不计', countsStart: false, countsEnd: false },
};
export type CountBasis = keyof typeof countBases;

/**
 * How many days of each kind a range has. Each day is a workday, a day of an ordinary weekend, or a statutory day off.
 */
export interface DayCounts {
  readonly totalDays: number;
  readonly workdays: number;
  readonly weekendDays: number;
  readonly holidayDays: number;
  /** How many of the workdays make up for days off. */
  readonly makeupDays: number;
  /** Whether the days off of some of these years are not known. */
  readonly isUnpublished: boolean;
}

/** Counts the days of a range. If the start is the later day, the basis still speaks of it as the start. */
export function countDays(rules: WorkdayRules, start: DateTime, end: DateTime, basis: CountBasis): DayCounts {
  const { countsStart, countsEnd } = countBases[basis];
  const from = { day: requireCalcDate(start), counts: countsStart };
  const to = { day: requireCalcDate(end), counts: countsEnd };
  const [earlier, later] = from.day.isAfter(to.day) ? [to, from] : [from, to];
  const first = earlier.day.epochDay + (earlier.counts ? 0 : 1);
  const last = later.day.epochDay - (later.counts ? 0 : 1);

  const counts = { workdays: 0, weekendDays: 0, holidayDays: 0, makeupDays: 0 };
  for (let epochDay = first; epochDay <= last; epochDay++) {
    const day = DateTime.ofEpochDay(epochDay);
    const mark = rules.dayMarkOf(day);
    if (mark === '休') counts.holidayDays++;
    else if (mark === '' && day.weekday > 5) counts.weekendDays++;
    else counts.workdays++;
    if (mark === '班') counts.makeupDays++;
  }
  const totalDays = Math.max(last - first + 1, 0);
  const isUnpublished =
    totalDays > 0 && rules.isUnpublished(DateTime.ofEpochDay(first), DateTime.ofEpochDay(last));
  return { ...counts, totalDays, isUnpublished };
}
