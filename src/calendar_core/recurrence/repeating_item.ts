import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceRule } from './recurrence_rule.ts';
import type { SpecialDateData } from './special_date_data.ts';

/** The times of an item as its own zones' clocks show them. An empty zone is the device's. */
export interface ZonedSpan {
  /** A wall reading; midnight of an all-day item, save that a birthday may have a time. */
  readonly start: DateTime | null;
  readonly startTimezone: string | null;
  /** A VTIMEZONE text for a zone that only a calendar file defines. */
  readonly startTimezoneDefinition: string | null;
  readonly end: DateTime | null;
  /** The zone of the end. Empty: that of the start. */
  readonly endTimezone: string | null;
  readonly endTimezoneDefinition: string | null;
  readonly allDay: boolean;
}

/** All that the dates of a repeating item depend on. */
export interface RepeatingItem extends ZonedSpan {
  readonly recurrence: RecurrenceRule | null;
  /** Days without an occurrence, whatever their time of day. */
  readonly exDates: readonly DateTime[] | null;
  readonly specialData: SpecialDateData | null;
}

export function endTimezoneOf({ endTimezone, startTimezone }: ZonedSpan): string | null {
  return endTimezone || startTimezone;
}

/** The definition that belongs to `endTimezoneOf`. */
export function pickEndTimezoneDefinition(span: ZonedSpan): string | null {
  const { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = span;
  if (endTimezoneDefinition) return endTimezoneDefinition;
  return endTimezone && endTimezone !== startTimezone ? null : startTimezoneDefinition;
}
