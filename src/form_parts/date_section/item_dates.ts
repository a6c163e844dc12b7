import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { toLocalWithTimezone, wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';

/** The dates of an item as its record holds them. */
export type ItemDates = Omit<RepeatingItem, 'exDates'>;

export const noZones = {
  startTimezone: null,
  startTimezoneDefinition: null,
  endTimezone: null,
  endTimezoneDefinition: null,
} as const;

export const noDates: ItemDates = {
  start: null,
  end: null,
  ...noZones,
  allDay: false,
  recurrence: null,
  specialData: null,
};

/** Without the other fields of a record. */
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

/** As many programs write single events, though nobody lives there: they are edited by the clock of the device. */
function isInUtc({ startTimezone, endTimezone, allDay, recurrence }: ItemDates): boolean {
  return startTimezone === 'UTC' && (!endTimezone || endTimezone === 'UTC') && !allDay && !recurrence;
}

export function byDeviceClock(dates: ItemDates): ItemDates {
  if (!isInUtc(dates)) return dates;
  const here = (time: DateTime | null) => time && toLocalWithTimezone(time, 'UTC').asWall();
  return { ...dates, ...noZones, start: here(dates.start), end: here(dates.end) };
}

/** The way back, for what was stored so. What repeats goes by the clock that its user has set. */
export function inUtcAsBefore(dates: ItemDates, stored: ItemDates): ItemDates {
  const { startTimezone, endTimezone, allDay, recurrence, start, end } = dates;
  if (!isInUtc(stored) || startTimezone || endTimezone || allDay) return dates;
  const { name } = deviceTimeZone();
  if (recurrence) return { ...dates, startTimezone: name, endTimezone: name };
  const there = (time: DateTime | null) => time && wallTimeInZone(time, 'UTC');
  return {
    ...dates,
    startTimezone: 'UTC',
    endTimezone: stored.endTimezone,
    start: there(start),
    end: there(end),
  };
}
