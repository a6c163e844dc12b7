import { DateTime } from '../../../../base/time/date_time.ts';
import type { DayLabels, DayLunarInfo } from '../../../../calendar_core/festivals/day_labels.ts';

export interface UpcomingNamedDay {
  readonly info: DayLunarInfo;
  readonly isFestival: boolean;
  /** How many days away it is. */
  readonly days: number;
}

const longestWait = 180;

/** The next days that have a name. Solar terms come only after two festivals. `today` is an `epochDay`. */
export function upcomingNamedDays(
  labels: DayLabels,
  today: number,
  limit: number,
): readonly UpcomingNamedDay[] {
  const found: UpcomingNamedDay[] = [];
  for (let days = 0; days < longestWait && found.length < limit; days++) {
    const info = labels.forDate(DateTime.ofEpochDay(today + days));
    const isFestival = info.holiday !== '';
    if (info.hasMark && (isFestival || found.length >= 2)) found.push({ info, isFestival, days });
  }
  return found;
}
