import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';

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
