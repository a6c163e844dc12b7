import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import { byDeviceClock, isInUtc, noZones } from '../../events/series/utc_dates.ts';

/** The dates of an item as its record holds them. */
export type ItemDates = Omit<RepeatingItem, 'exDates'>;

export const noItemDates: ItemDates = {
  start: null,
  end: null,
  ...noZones,
  allDay: false,
  recurrence: null,
  specialData: null,
};

/** Takes the dates out of a record, without its other fields. */
export function datesOf(item: ItemDates): ItemDates {
  const { start, startTimezone, startTimezoneDefinition, end, endTimezone, endTimezoneDefinition } = item;
  const { allDay, recurrence, specialData } = item;
  return {
    start,
    startTimezone,
    startTimezoneDefinition,
    end,
    endTimezone,
    endTimezoneDefinition,
    allDay,
    recurrence,
    specialData,
  };
}

/**
 * Puts dates back into UTC when they were stored in it. A new repeat goes by the clock that its user has set, and so
 * does one whose days would be others there.
 */
export function inUtcAsBefore(dates: ItemDates, stored: ItemDates): ItemDates {
  const { startTimezone, endTimezone, allDay, recurrence, start, end } = dates;
  if (!isInUtc(stored) || startTimezone || endTimezone || allDay) return dates;
  const there = (time: DateTime | null) => time && wallTimeInZone(time, 'UTC');
  const inUtc = {
    ...dates,
    startTimezone: 'UTC',
    endTimezone: stored.endTimezone,
    start: there(start),
    end: there(end),
    recurrence: recurrence && stored.recurrence,
  };
  const isSameRepeat = JSON.stringify(byDeviceClock(inUtc).recurrence) === JSON.stringify(recurrence);
  const { name } = deviceTimeZone();
  return isSameRepeat ? inUtc : { ...dates, startTimezone: name, endTimezone: name };
}
