/*
 * Checks the times of a term's periods in their order and stops at the first problem, which it
 * returns as a message for the user.
 */
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import type { PeriodTime } from './timetable.ts';

/** What is wrong with the first period whose times cannot be right. Null when all can. */
export function validatePeriodTimes(periods: readonly PeriodTime[]): string | null {
  let last: PeriodTime | null = null;
  for (const period of periods) {
    // A period without times is passed over and does not become last, so the next one is compared
    // with the nearest timed period.
    if (period.start.trim() === '' && period.end.trim() === '') continue;
    const problem = problemOf(period, last);
    if (problem) return problem;
    last = period;
  }
  return null;
}

function problemOf({ name, start, end }: PeriodTime, last: PeriodTime | null): string | null {
  if (start.trim() === '' || end.trim() === '') return `${name}的开始和结束时间需要同时设置，或同时留空`;
  const [from, to] = [parseClockMinutes(start), parseClockMinutes(end)];
  if (from === null || to === null) return `${name}的时间格式不正确，请调整后再保存`;
  if (from >= to) return `${name}的结束时间必须晚于开始时间`;
  // Starting exactly when the last one ends is allowed. That end has already passed these checks,
  // so it can be parsed.
  if (last && from < (parseClockMinutes(last.end) ?? 0)) {
    return `${name}（${start}）不能早于${last.name}的结束时间（${last.end}），请调整后再保存`;
  }
  return null;
}
