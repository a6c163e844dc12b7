import { DateTime } from '../../base/time/date_time.ts';

/** The months of a year, each as its first day. */
export function monthsOfYear(year: number): readonly DateTime[] {
  return Array.from({ length: 12 }, (_, index) => DateTime.wall(year, index + 1));
}
