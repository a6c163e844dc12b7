import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CycleData } from './cycle_data.ts';
import { type CyclePeriod, greatestGap } from './cycle_period.ts';

/** Asks the user when a period ended. Until there is an answer, nothing is written. */
export interface OpenEndQuestion {
  readonly period: CyclePeriod;
  /** The last day, as far as is known. */
  readonly proposedEnd: DateTime;
  readonly title: string;
  readonly message: string;
  readonly confirmLabel: string;
}

type OpenEndData = Pick<CycleData, 'periods' | 'dayRecords' | 'estimate' | 'today'>;

/** How many days after the last known day of a period the user is asked. */
const patience = 7;

/**
 * The question for a period whose end was forgotten. Left in progress it would cover every day until the next one,
 * which could not be entered then, and end all estimates.
 */
export function openEndQuestion({
  periods,
  dayRecords,
  estimate,
  today,
}: OpenEndData): OpenEndQuestion | null {
  const period = periods.find(({ end }) => !end);
  if (!period) return null;
  const expected = period.start.addDays(estimate.periodLength - 1);
  // A note after the expected end makes the period longer. Flow that comes much later is that of the next one.
  const proposedEnd = dayRecords
    .filter(({ date }) => date.isAfter(expected) && period.contains(date, today))
    .sort((a, b) => a.date.daysSince(b.date))
    .reduce((last, { date, menstruating, flowLevel }) => {
      const goesOn = flowLevel > 0 && date.daysSince(last) <= greatestGap;
      return menstruating || goesOn ? date : last;
    }, expected);
  if (today.daysSince(proposedEnd) < patience) return null;
  return {
    period,
    proposedEnd,
    title: '这次经期已经结束？',
    message: `${monthDayText(period.start)}开始的经期仍为“进行中”。最后一天是${monthDayText(proposedEnd)}吗？`,
    confirmLabel: '确认结束',
  };
}

/**
 * The last day of which somebody has said that it belongs to the period. Where its end was forgotten, that is not
 * today.
 */
export function lastKnownDay(period: CyclePeriod, data: OpenEndData): DateTime {
  const question = openEndQuestion(data);
  return question?.period === period ? question.proposedEnd : period.lastDay(data.today);
}
