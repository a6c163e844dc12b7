import type { DateTime } from '../../base/time/date_time.ts';
import { dayYiJi } from '../../calendar_core/almanac/day_activities.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';

/** The days from `start` to `end`, both included, that suit an activity and do not forbid it. */
export function scanAuspiciousDays(activity: string, start: DateTime, end: DateTime): readonly DateTime[] {
  const days: DateTime[] = [];
  for (let { date } = start; date.epochDay <= end.epochDay; date = date.addDays(1)) {
    const lunar = LunarDate.fromSolar(date);
    if (!lunar) continue;
    const { yi, ji } = dayYiJi(lunar);
    if (yi.includes(activity) && !ji.includes(activity)) days.push(date);
  }
  return days;
}
