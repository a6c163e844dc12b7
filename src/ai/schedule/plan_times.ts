import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import type { BusyTimes } from './busy_times.ts';

/** The hours within which events are planned, in minutes of the day. */
export interface PlanningWindow {
  readonly start: number;
  readonly end: number;
  /** Whether the hours were learned from the user's calendar. */
  readonly isLearned: boolean;
}

const nightWords = /凌晨|深夜|夜里|半夜|夜间|通宵|熬夜|早起|一早|清晨|晚上|晚间|late|night|midnight|early/i;

/** Whether the user has asked for hours at which most people sleep. */
export function isNightRequest(input: string): boolean {
  return nightWords.test(input);
}

const leastKnown = 3;
/** A longer event says nothing about the usual hours. */
const longest = 15 * microsPerHour;
const leastWidth = 8 * 60;

/** Learns the hours in which the user usually has something to do. */
export function learnPlanningWindow(busy: BusyTimes): PlanningWindow {
  const usual = busy.flatMap(({ start, end }) => (end && end.since(start) < longest ? [{ start, end }] : []));
  if (usual.length < leastKnown) return { start: 8 * 60, end: 21 * 60, isLearned: false };
  const quantile = (times: readonly DateTime[], part: number) =>
    times.map(minuteOfDay).sort((a, b) => a - b)[Math.round((times.length - 1) * part)] ?? 0;
  const first = quantile(
    usual.map(({ start }) => start),
    0.25,
  );
  const last = quantile(
    usual.map(({ end }) => end),
    0.75,
  );
  const start = clamp(first - 60, 7 * 60, 11 * 60);
  const end = clamp(last + 90, 18 * 60, 22 * 60);
  return end - start >= leastWidth
    ? { start, end, isLearned: true }
    : { start: 8 * 60, end: 20 * 60 + 30, isLearned: true };
}

export function minuteOfDay({ hour, minute }: Pick<DateTime, 'hour' | 'minute'>): number {
  return hour * 60 + minute;
}

function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
