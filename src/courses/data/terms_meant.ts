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

/** Ends a part of a name. A class or year is one itself; 三（1）班 stays whole. */
const partEnd =
  /([一二三四五六七八九十\d]+年级|[初高][一二三]|\d{4}年?[春秋]?)|[\s·・|/，,_-]+|[（(](?!\d{1,2}[）)])|(?<![（(]\d{1,2})[）)]/u;

/**
 * What tells its lessons from those of the others, short enough for a day of the month: 妹妹 of 妹妹一年级 beside 哥哥三年级.
 * Empty where nothing does.
 */
export function nameBeside(term: Timetable, others: readonly Timetable[]): string {
  const partsOf = ({ name }: Timetable) => name.split(partEnd).filter(Boolean);
  const shared = new Set(others.flatMap(partsOf));
  const own = others.length > 0 ? partsOf(term).filter(part => !shared.has(part)) : [];
  return own.find(part => !partEnd.test(part)) ?? own[0] ?? '';
}
