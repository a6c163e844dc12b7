import type { DateTime } from '../../base/time/date_time.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { toLocalWithTimezone } from '../../calendar_core/time/zone_conversion.ts';
import { shiftRuleForMovedStart } from './repeat_alignment.ts';

type Dates = Omit<RepeatingItem, 'exDates'>;

export const noZones = {
  startTimezone: null,
  startTimezoneDefinition: null,
  endTimezone: null,
  endTimezoneDefinition: null,
} as const;

/**
 * Whether the times are in UTC, as many programs write them, though nobody lives there: such items are shown and edited
 * by the clock of the device.
 */
export function isInUtc({ startTimezone, endTimezone, allDay }: Dates): boolean {
  return startTimezone === 'UTC' && (!endTimezone || endTimezone === 'UTC') && !allDay;
}

/** What the clock of the device shows at a time in UTC. */
export function fromUtc(time: DateTime): DateTime {
  return toLocalWithTimezone(time, 'UTC').asWall();
}

/**
 * Dates in UTC by the clock of the device. The days of a repeat go along: Monday 23:00 there is Tuesday morning in China.
 */
export function byDeviceClock(dates: Dates): Dates {
  if (!isInUtc(dates)) return dates;
  const { start: there, end, recurrence: rule, specialData } = dates;
  const here = { ...dates, ...noZones, start: there && fromUtc(there), end: end && fromUtc(end) };
  const { start } = here;
  if (!there || !start || !rule) return here;
  const until = rule.until?.addDays(start.daysSince(there));
  const recurrence = shiftRuleForMovedStart(rule, there.date, start.date, specialData).copyWith({ until });
  return { ...here, recurrence };
}
