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
 * Puts dates back into UTC when they were stored in it. A new repeat goes by the clock of the device, and so does a
 * series that falls on other days there than before.
 */
export function inUtcAsBefore(dates: ItemDates, stored: ItemDates): ItemDates {
  const { startTimezone, endTimezone, allDay, recurrence, start, end } = dates;
  if (!isInUtc(stored) || startTimezone || endTimezone || allDay) return dates;
  const there = (time: DateTime | null) => time && wallTimeInZone(time, 'UTC');
  const zones = { startTimezone: 'UTC', endTimezone: stored.endTimezone };
  const inUtc = { ...dates, ...zones, start: there(start), end: there(end) };
  if (!recurrence) return inUtc;
  const shown = byDeviceClock(stored);
  const days = daysBetween(shown, stored);
  const { count, until } = recurrence;
  const isSameRepeat =
    JSON.stringify(shown.recurrence?.copyWith({ count, until })) === JSON.stringify(recurrence);
  if (stored.recurrence && isSameRepeat && daysBetween(dates, inUtc) === days) {
    const ending = { count, until: until?.addDays(days) ?? null };
    return { ...inUtc, recurrence: stored.recurrence.copyWith(ending) };
  }
  const { name } = deviceTimeZone();
  return { ...dates, startTimezone: name, endTimezone: name };
}

function daysBetween({ start: from }: ItemDates, { start: to }: ItemDates): number {
  return from && to ? to.daysSince(from) : 0;
}
