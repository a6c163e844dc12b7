import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { type CycleData, periodOn } from './cycle_data.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import type { CyclePeriod } from './cycle_period.ts';
import { checkCycleNotes } from './cycle_values.ts';
import { lastKnownDay } from './open_end.ts';

/** Checks the dates of a period. Fails for one that cannot have happened like that, or not beside the others. */
export function validatePeriodDates(
  period: CyclePeriod,
  { periods, today }: Pick<CycleData, 'periods' | 'today'>,
): void {
  const { uuid, start, end, notes } = period;
  const hasHappened =
    start.year >= 1900 && !start.isAfter(today) && !end?.isBefore(start) && !end?.isAfter(today);
  if (!hasHappened) throw new RefusedChangeError('请记录已经发生的日期，结束日期不能早于开始日期');
  checkCycleNotes(notes);
  const isTaken = periods.some(other => other.uuid !== uuid && doPeriodsOverlap(other, period));
  if (isTaken) throw new RefusedChangeError('这段日期与已有经期重叠，请修改已有记录');
}

/**
 * Whether two periods share a day. One in progress will cover the days to come, too, on which another one may begin
 * after a flight westwards.
 */
export function doPeriodsOverlap(one: CyclePeriod, other: CyclePeriod): boolean {
  return !one.end?.isBefore(other.start) && !other.end?.isBefore(one.start);
}

/**
 * The records that change when a period is deleted: its own days lose all that is noted. An answer that only said that
 * it had ended goes too, and with the last period all answers.
 */
export function daysAfterDeletion(
  deleted: CyclePeriod,
  data: Pick<CycleData, 'periods' | 'dayRecords' | 'estimate' | 'today'>,
): readonly CycleDayRecord[] {
  const { periods, dayRecords, today } = data;
  const period = deleted.copyWith({ end: lastKnownDay(deleted, data) });
  const others = periods.filter(({ uuid }) => uuid !== period.uuid);
  const dayAfter = period.lastDay(today).addDays(1);
  return dayRecords.flatMap(record => {
    const { date, menstruating } = record;
    if (periodOn(date, { periods: others, today })) return [];
    if (period.contains(date, today)) return new CycleDayRecord({ date });
    const isEndMark = menstruating === false && date.isSameDay(dayAfter);
    return isEndMark || (others.length === 0 && menstruating !== null) ? record.withMenstruating(null) : [];
  });
}
