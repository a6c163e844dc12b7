import type { DateTime } from '../../base/time/date_time.ts';

/**
 * The index of the present double hour, from 0 子 to 11 亥; null on other days than today. 子 is before 1:00 and again
 * from 23:00 on.
 */
export function currentDoubleHour(date: DateTime, now: DateTime): number | null {
  return date.isSameDay(now) ? Math.floor((now.hour + 1) / 2) % 12 : null;
}
