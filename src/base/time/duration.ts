/** A length of time in whole microseconds, the unit of every stored duration. */
export type Duration = number;

export const microsPerMillisecond = 1_000;
export const microsPerSecond = 1_000_000;
export const microsPerMinute = 60_000_000;
export const microsPerHour = 3_600_000_000;

export interface DurationParts {
  hours?: number;
  minutes?: number;
  seconds?: number;
  milliseconds?: number;
  microseconds?: number;
}

/** A duration of so many hours, minutes and so on. It has no days: a day is a step of the calendar, not 24 hours. */
export function durationOf(parts: DurationParts): Duration {
  return (
    (parts.hours ?? 0) * microsPerHour +
    (parts.minutes ?? 0) * microsPerMinute +
    (parts.seconds ?? 0) * microsPerSecond +
    (parts.milliseconds ?? 0) * microsPerMillisecond +
    (parts.microseconds ?? 0)
  );
}
