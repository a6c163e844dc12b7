import { ClockTime, parseClockMinutes } from '../../base/time/clock_time.ts';
import { defaultPeriods, type PeriodTime } from '../data/timetable.ts';

type PeriodTimes = Pick<PeriodTime, 'start' | 'end'>;

const usualLength = 45;
const lastMinute = 24 * 60 - 1;
const noTimes: PeriodTimes = { start: '', end: '' };

/** For a period between these, or at the end of the day. None where nobody knows when that is, or the day is over. */
export function timesBeside(before: PeriodTime | undefined, after: PeriodTime | undefined): PeriodTimes {
  const from = parseClockMinutes(before?.end ?? '');
  const to = parseClockMinutes(after?.start ?? '');
  if (from === null) return to === null ? noTimes : timesOf(to - usualLength, to);
  if (to === null) return from < lastMinute ? timesOf(from, from + usualLength) : noTimes;
  const gap = to - from;
  const start = gap <= 10 ? from : from + 5;
  // Where there is no room it runs into the next one, which the user is told on saving.
  const length = gap < 20 ? usualLength : Math.min(usualLength, to - 5 - start);
  return timesOf(start, start + length);
}

/** Periods without times get some, the others keep theirs. */
export function withTimes(periods: readonly PeriodTime[]): readonly PeriodTime[] {
  if (!periods.some(({ hasTimes }) => hasTimes)) {
    return periods.map((period, at) => period.copyWith(usualTimes(at, periods.length)));
  }
  const timed: PeriodTime[] = [];
  for (const [at, period] of periods.entries()) {
    timed.push(period.hasTimes ? period : period.copyWith(timesBeside(timed.at(-1), periods[at + 1])));
  }
  return timed;
}

/** When another start is picked, a period stays as long as it was. */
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

/** More periods than usual share the whole day. */
function usualTimes(at: number, count: number): PeriodTimes {
  const usual = count <= defaultPeriods.length && defaultPeriods[at];
  if (usual) return { start: usual.start, end: usual.end };
  const length = Math.floor((24 * 60) / count);
  return timesOf(at * length, (at + 1) * length - 1);
}

function timesOf(from: number, to: number): PeriodTimes {
  return { start: clockTextOf(Math.min(from, lastMinute - 1)), end: clockTextOf(to) };
}

function clockTextOf(minutes: number): string {
  const inDay = Math.min(lastMinute, Math.max(0, minutes));
  return String(new ClockTime(Math.floor(inDay / 60), inDay % 60));
}
