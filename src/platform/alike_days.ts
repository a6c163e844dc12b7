import { DateTime } from '../base/time/date_time.ts';

/** Comes again so many days after the first time, and is the same in everything else. */
export type AlikeDays<T> = T & { readonly days?: readonly number[] };

interface Moving<T> {
  /** In days since 1970. */
  dayOf(one: T): number;
  /** The same so many days later. */
  move(one: T, days: number): T;
}

const dates = /\d{4}-\d{2}-\d{2}/g;

/**
 * Makes one entry of all days that are alike, so that a daily pill for a year is hardly longer than for a day. The days of
 * each series come in their order.
 */
export class DayJoiner<T extends object> {
  private readonly entries = new Map<string, { readonly first: T; readonly days: number[] }>();

  constructor(private readonly moving: Moving<T>) {}

  /** `pattern` where `patternOf` was asked before. */
  add(one: T, pattern = this.patternOf(one)): void {
    const known = this.entries.get(pattern);
    if (known) known.days.push(this.moving.dayOf(one) - this.moving.dayOf(known.first));
    else this.entries.set(pattern, { first: one, days: [] });
  }

  /** The same for all days that are alike. */
  patternOf(one: T): string {
    return JSON.stringify(this.moving.move(one, -this.moving.dayOf(one)));
  }

  join(): readonly AlikeDays<T>[] {
    return [...this.entries.values()].map(({ first, days }) =>
      days.length > 0 ? { ...first, days } : first,
    );
  }
}

/** Each day for itself. `isWanted` leaves some out, by how many days they come after the first. */
export function eachDay<T extends object>(
  { days = [], ...entry }: AlikeDays<T>,
  move: Moving<T>['move'],
  isWanted: (days: number) => boolean = () => true,
): readonly T[] {
  // What is left of it is what was joined.
  const first = entry as unknown as T;
  return [0, ...days].filter(isWanted).map(later => (later === 0 ? first : move(first, later)));
}

/** With all that it says of days, such as "2026-03-10". */
export function moveDates(text: string, days: number): string {
  return text.replace(dates, written => {
    const date = DateTime.parse(written);
    // The 30th of February stays what it is.
    return date?.formatDateKey() === written ? date.addDays(days).formatDateKey() : written;
  });
}
