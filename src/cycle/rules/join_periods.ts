import { compareTexts } from '../../base/text/compare_texts.ts';
import type { CyclePeriod } from './cycle_period.ts';
import { mostNoteCharacters } from './cycle_values.ts';

interface JoinedPeriods {
  /** Periods that have got the days and notes of others. */
  readonly changed: readonly CyclePeriod[];
  /** Periods that are a part of another one now. */
  readonly gone: readonly CyclePeriod[];
}

/** Joins periods that two devices have both recorded. Whichever of them does so, it comes to the same. */
export function joinOverlappingPeriods(periods: readonly CyclePeriod[]): JoinedPeriods {
  const inOrder = periods.toSorted((a, b) => a.start.daysSince(b.start) || compareTexts(a.uuid, b.uuid));
  const joined: CyclePeriod[] = [];
  for (const period of inOrder) {
    const last = joined.at(-1);
    if (!last || last.end?.isBefore(period.start)) joined.push(period);
    else joined.splice(-1, 1, join(last, period));
  }
  const left = new Set(joined.map(({ uuid }) => uuid));
  return {
    changed: joined.filter(period => !periods.includes(period)),
    gone: periods.filter(({ uuid }) => !left.has(uuid)),
  };
}

/** All that was noted in both places, as far as there is room. */
export function joinNotes(first: string, second: string): string {
  if (first.includes(second)) return first;
  if (second.includes(first)) return second;
  return [...`${first}\n${second}`].slice(0, mostNoteCharacters).join('');
}

/** One period made of two. It is over when either of them has an end. */
function join(earlier: CyclePeriod, later: CyclePeriod): CyclePeriod {
  const [kept, other] = earlier.uuid < later.uuid ? [earlier, later] : [later, earlier];
  const end = later.end && earlier.end?.isAfter(later.end) ? earlier.end : (later.end ?? earlier.end);
  return kept.copyWith({ start: earlier.start, end, notes: joinNotes(kept.notes, other.notes) });
}
