import { DateTime } from '../base/time/date_time.ts';

/**
 * An entry that stands for several days: `days` says how many days after the first one it comes again, alike in
 * everything else.
 */
export type AlikeDays<T> = T & { readonly days?: readonly number[] };

interface Moving<T> {
  /** The day on which the entry comes, in days since 1970. */
  dayOf(one: T): number;
  /** The same entry, so many days later. */
  move(one: T, days: number): T;
}

const dates = /\d{4}-\d{2}-\d{2}/g;

/**
 * Joins entries that differ only by their day into one, so that a daily pill for a year is hardly longer than one for a
 * day. The entries of a series have to be added in the order of their days.
 */
export class DayJoiner<T extends object> {
  private readonly entries = new Map<string, { readonly first: T; readonly days: number[] }>();

  constructor(private readonly moving: Moving<T>) {}

  /** Adds an entry. `pattern` is what `patternOf` says of it, where that is known already. */
  add(one: T, pattern = this.patternOf(one)): void {
    const known = this.entries.get(pattern);
    if (known) known.days.push(this.moving.dayOf(one) - this.moving.dayOf(known.first));
    else this.entries.set(pattern, { first: one, days: [] });
  }

  /** A text that is the same for all entries that differ only by their day. */
  patternOf(one: T): string {
    return JSON.stringify(this.moving.move(one, -this.moving.dayOf(one)));
  }

  join(): readonly AlikeDays<T>[] {
    return [...this.entries.values()].map(({ first, days }) =>
      days.length > 0 ? { ...first, days } : first,
    );
  }
}

/** Turns a joined entry into one for each day. `isWanted` selects days by how many they come after the first. */
export function eachDay<T extends object>(
  { days = [], ...entry }: AlikeDays<T>,
  move: Moving<T>['move'],
  isWanted: (days: number) => boolean = () => true,
): readonly T[] {
  // Without `days`, the entry is again what was added first.
  const first = entry as unknown as T;
  return [0, ...days].filter(isWanted).map(later => (later === 0 ? first : move(first, later)));
}

/** Moves all dates in a text, such as "2026-03-10", by so many days. */
export function moveDates(text: string, days: number): string {
  return text.replace(dates, written => {
    const date = DateTime.parse(written);
    // What only looks like a date, as the 30th of February does, stays as it is.
    return date?.formatDateKey() === written ? date.addDays(days).formatDateKey() : written;
  });
}
