import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CycleData } from './cycle_data.ts';
import type { CyclePeriod } from './cycle_period.ts';

/** Asked of the user. Until there is an answer, nothing is written. */
export interface OpenEndQuestion {
  readonly period: CyclePeriod;
  /** The last day, as far as is known. */
  readonly proposedEnd: DateTime;
  readonly title: string;
  readonly message: string;
  readonly confirmLabel: string;
}

/** Days after the end that was expected. */
const patience = 7;

/**
 * For a period whose end was forgotten. Left in progress it would cover every day until the next one, which could not be
 * entered then, and end all estimates.
 */
export function openEndQuestion({
  periods,
  dayRecords,
  estimate,
  today,
}: Pick<CycleData, 'periods' | 'dayRecords' | 'estimate' | 'today'>): OpenEndQuestion | null {
  const period = periods.find(({ end }) => !end);
  if (!period) return null;
  const expected = period.start.addDays(estimate.periodLength - 1);
  // Whoever has noted something of it after that has a longer one.
  const proposedEnd = dayRecords
    .filter(
      ({ date, menstruating, flowLevel }) => (menstruating || flowLevel > 0) && period.contains(date, today),
    )
    .reduce((last, { date }) => (date.isAfter(last) ? date : last), expected);
  if (today.daysSince(proposedEnd) < patience) return null;
  return {
    period,
    proposedEnd,
    title: '这次经期已经结束？',
    message: `${monthDayText(period.start)}开始的经期仍为“进行中”。最后一天是${monthDayText(proposedEnd)}吗？`,
    confirmLabel: '确认结束',
  };
}
