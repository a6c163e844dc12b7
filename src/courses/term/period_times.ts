import { ClockTime, parseClockMinutes } from '../../base/time/clock_time.ts';
import { defaultPeriods, type PeriodTime } from '../data/timetable.ts';

type PeriodTimes = Pick<PeriodTime, 'start' | 'end'>;

const usualLength = 45;
const lastMinute = 24 * 60 - 1;
const noTimes: PeriodTimes = { start: '', end: '' };

/** The times of a new period after `before`, or at the beginning of the day. None beside a period without times. */
export function timesBeside(before: PeriodTime | undefined, after: PeriodTime | undefined): PeriodTimes {
  if (!before) return usualTimes(0, 1);
  if (!before.hasTimes || after?.hasTimes === false) return noTimes;
  const from = minutesOf(before.end);
  if (!after) return from < lastMinute ? timesOf(from, from + usualLength) : noTimes;
  const to = minutesOf(after.start);
  const gap = to - from;
  const start = gap <= 10 ? from : from + 5;
  // Where there is no room, the new period runs into the next one, which the user is told on saving.
  const length = gap < 20 ? usualLength : Math.min(usualLength, to - 5 - start);
  return timesOf(start, start + length);
}

/**
 * The times of a period that has none yet, between its nearest neighbours that have some. It may fill a short break.
 */
export function timesInPlace(periods: readonly PeriodTime[], at: number): PeriodTimes {
  const before = periods.slice(0, at).findLast(({ hasTimes }) => hasTimes);
  const after = periods.slice(at + 1).find(({ hasTimes }) => hasTimes);
  if (!after) return before ? timesBeside(before, after) : usualTimes(at, periods.length);
  const to = minutesOf(after.start);
  if (!before) return timesOf(to - usualLength, to);
  const times = timesBeside(before, after);
  return minutesOf(times.start) < to && to < minutesOf(times.end) ? { ...times, end: after.start } : times;
}

/** Gives all periods times when none has any. Else those without stay so. */
export function withTimes(periods: readonly PeriodTime[]): readonly PeriodTime[] {
  if (periods.some(({ hasTimes }) => hasTimes)) return periods;
  return periods.map((period, at) => period.copyWith(usualTimes(at, periods.length)));
}

/** The times of a period with another start: it stays as long as it was. */
export function timesFrom(period: PeriodTime, start: ClockTime): PeriodTimes {
  const [from, to] = [parseClockMinutes(period.start), parseClockMinutes(period.end)];
  const length = from !== null && to !== null && from < to ? to - from : usualLength;
  const end = start.hour * 60 + start.minute + length;
  return { start: String(start), end: clockTextOf(end) };
}

export function timesUntil(period: PeriodTime, end: ClockTime): PeriodTimes {
  const from = parseClockMinutes(period.start) ?? end.hour * 60 + end.minute - usualLength;
  return { start: clockTextOf(from), end: String(end) };
}

/** The usual times of a period. More periods than usual share the whole day. */
function usualTimes(at: number, count: number): PeriodTimes {
  const usual = count <= defaultPeriods.length && defaultPeriods[at];
  if (usual) return { start: usual.start, end: usual.end };
  const length = Math.floor((24 * 60) / count);
  return timesOf(at * length, (at + 1) * length - 1);
}

function minutesOf(time: string): number {
  return parseClockMinutes(time) ?? 0;
}

function timesOf(from: number, to: number): PeriodTimes {
  return { start: clockTextOf(Math.min(from, lastMinute - 1)), end: clockTextOf(to) };
}

function clockTextOf(minutes: number): string {
  const inDay = Math.min(lastMinute, Math.max(0, minutes));
  return String(new ClockTime(Math.floor(inDay / 60), inDay % 60));
}
