import type { Timetable } from './timetable.ts';

/** Letters of which two in a row tell one name from another; a year or a number of a class does not. */
const pairs = /(?=(\p{L}{2}))/gu;

/**
 * Whoever says "the" term means the one that is named, else the one that holds the day. Two children have two, and then
 * all of them are meant.
 */
export function termsMeant(
  terms: readonly Timetable[],
  holds: (term: Timetable) => boolean,
  words = '',
): readonly Timetable[] {
  const named = terms.filter(term => isNamedIn(words, term, terms));
  const holding = (named.length > 0 ? named : terms).filter(holds);
  if (holding.length > 0) return holding;
  if (named.length > 0) return named;
  // Between two terms: the one that begins last, and those beside it.
  const [last] = terms;
  return last ? terms.filter(term => last.covers(term.termStart) || term.covers(last.termStart)) : [];
}

/** By something that no other term has in its name: 妹妹 of 妹妹三年级. */
function isNamedIn(words: string, term: Timetable, terms: readonly Timetable[]): boolean {
  if (words === '') return false;
  const isOwn = (pair: string) => !terms.some(other => other.name !== term.name && other.name.includes(pair));
  return [...term.name.matchAll(pairs)].some(([, pair = '']) => words.includes(pair) && isOwn(pair));
}

/** What tells its lessons from those of the others: 妹妹 of 妹妹 · 2026秋 beside 哥哥 · 2026秋. Empty where nothing does. */
export function nameBeside(term: Timetable, others: readonly Timetable[]): string {
  const partsOf = ({ name }: Timetable) => name.split(/[\s·・|/，,（）()_-]+/).filter(part => part !== '');
  const shared = new Set(others.flatMap(partsOf));
  const own = partsOf(term).filter(part => !shared.has(part));
  return others.length > 0 ? own.join(' ') : '';
}
