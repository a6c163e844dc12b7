import { compareTexts } from '../../base/text/compare_texts.ts';
import type { CyclePeriod } from './cycle_period.ts';
import { mostNoteCharacters } from './cycle_values.ts';

interface JoinedPeriods {
  /** With the days and notes of others. */
  readonly changed: readonly CyclePeriod[];
  /** They are part of another one now. */
  readonly gone: readonly CyclePeriod[];
}

/** Two devices may both have recorded the same period. Whichever of them joins the two, it comes to the same. */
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

/** It is over when anybody knows its end. */
function join(earlier: CyclePeriod, later: CyclePeriod): CyclePeriod {
  const [kept, other] = earlier.uuid < later.uuid ? [earlier, later] : [later, earlier];
  const end = later.end && earlier.end?.isAfter(later.end) ? earlier.end : (later.end ?? earlier.end);
  return kept.copyWith({ start: earlier.start, end, notes: joinNotes(kept.notes, other.notes) });
}
