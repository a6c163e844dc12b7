import { monthDaysOfSpan, placeOf } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../storage/day_changes.ts';

/** A day, by its `epochDay`, with what is on it. */
export interface DayEntries {
  readonly day: number;
  readonly entries: readonly ViewEntry[];
}

/**
 * Sorts the items of a day. What lasts all day leads, the longest first; the others come by their time, however long
 * they go on.
 */
function compareListed(a: ViewEntry, b: ViewEntry, day: number): number {
  const [placeA, placeB] = [placeOf(a), placeOf(b)];
  const [lastsA, lastsB] = [placeA, placeB].map(({ allDay, first }) => allDay || first < day);
  return (
    Number(a.categoryId === 'private_cycle') - Number(b.categoryId === 'private_cycle') ||
    Number(lastsB) - Number(lastsA) ||
    (lastsA
      ? Number(a.kind === 'todo') - Number(b.kind === 'todo') || placeB.last - placeA.last
      : placeA.timeOfDay - placeB.timeOfDay)
  );
}

type Side = 'before' | 'after';

interface Slice extends DaySpan {
  readonly days: readonly DayEntries[];
}

/** Days that are read at once. A full week fits into a frame; where there is nothing, more days do. */
const [daysPerStep, mostDaysPerStep] = [7, 56];
/** How many days without anything end the list: six years. */
export const longestGap = 2192;

/** What a list has read of the calendar. It grows at both ends and has no gaps. */
export class LoadedDays {
  /** How many days without anything are searched for the next item. Beyond the longest gap the list ends. */
  searchedGap = longestGap;
  private slices: readonly Slice[] = [];
  private start = 0;

  constructor(private readonly entriesBetween: (days: DaySpan) => readonly ViewEntry[]) {}

  get span(): DaySpan {
    return { first: this.slices[0]?.first ?? this.start, last: this.slices.at(-1)?.last ?? this.start };
  }

  /** The days on which there is something. */
  get days(): readonly DayEntries[] {
    return this.slices.flatMap(({ days }) => days);
  }

  beginAt(day: number): void {
    this.slices = [this.read({ first: day, last: day + daysPerStep - 1 })];
    this.start = day;
  }

  readAgain(): void {
    this.slices = this.slices.map(slice => this.read(slice));
  }

  /** Reads on at one end until something comes. False when it has already searched as far as it may. */
  extend(side: Side): boolean {
    if (this.gapAt(side) >= this.searchedGap) return false;
    const { first, last } = this.span;
    let [from, to] = side === 'before' ? [first, first - 1] : [last + 1, last];
    let days: readonly DayEntries[] = [];
    for (let count = daysPerStep; days.length === 0 && to - from < this.searchedGap; ) {
      const next =
        side === 'before' ? { first: from - count, last: from - 1 } : { first: to + 1, last: to + count };
      days = this.read(next).days;
      [from, to] = [Math.min(from, next.first), Math.max(to, next.last)];
      count = Math.min(2 * count, mostDaysPerStep);
    }
    const slice = { first: from, last: to, days };
    this.slices = side === 'before' ? [slice, ...this.slices] : [...this.slices, slice];
    return true;
  }

  /** Whether nothing more comes at this end. */
  endsAt(side: Side): boolean {
    return this.gapAt(side) >= longestGap;
  }

  /** Whether the search has stopped early at one end, and may find more later. */
  get mayGoOn(): boolean {
    return (['before', 'after'] as const).some(
      side => this.gapAt(side) >= this.searchedGap && !this.endsAt(side),
    );
  }

  /** Forgets the days before and after these. */
  keep({ first, last }: DaySpan): void {
    this.slices = this.slices.filter(slice => slice.last >= first && slice.first <= last);
  }

  /** How many days at this end have nothing on them. */
  private gapAt(side: Side): number {
    const { span, start } = this;
    const days = this.slices.filter(slice => slice.days.length > 0);
    return side === 'before'
      ? Math.min(days[0]?.days[0]?.day ?? start, start) - span.first
      : span.last - Math.max(days.at(-1)?.days.at(-1)?.day ?? start, start);
  }

  private read({ first, last }: DaySpan): Slice {
    const entries = this.entriesBetween({ first, last }).map(entry => ({
      entry,
      on: monthDaysOfSpan(entry),
    }));
    const days = Array.from({ length: last - first + 1 }, (_, index) => first + index).map(day => ({
      day,
      entries: entries
        .filter(({ on }) => on.first <= day && day <= on.last)
        .map(({ entry }) => entry)
        .sort((a, b) => compareListed(a, b, day)),
    }));
    return { first, last, days: days.filter(({ entries }) => entries.length > 0) };
  }
}
