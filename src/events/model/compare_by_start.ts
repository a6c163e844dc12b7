import type { DateTime } from '../../base/time/date_time.ts';

export interface PlacedTodo {
  readonly allDay: boolean;
  /** See `TodoItem.localStartTime`. */
  readonly localStart: DateTime | null;
}

/** Orders todos by day, all-day ones first, then by hour and minute. Those without a date come last. */
export function compareByStart(a: PlacedTodo, b: PlacedTodo): number {
  if (!a.localStart || !b.localStart) return Number(!a.localStart) - Number(!b.localStart);
  return (
    a.localStart.epochDay - b.localStart.epochDay ||
    Number(b.allDay) - Number(a.allDay) ||
    (a.allDay ? 0 : minuteOf(a.localStart) - minuteOf(b.localStart))
  );
}

function minuteOf(time: DateTime): number {
  return time.hour * 60 + time.minute;
}
