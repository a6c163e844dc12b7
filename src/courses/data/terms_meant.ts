import type { Timetable } from './timetable.ts';

/** Finds two letters in a row, which tell one name from another; a year or a number of a class does not. */
const pairs = /(?=(\p{L}{2}))/gu;

/**
 * The terms that are meant by "the" term: the one that is named, else the one that holds the day. Two children have
 * two, and then all of them are meant.
 */
export function termsMeant(
  terms: readonly Timetable[],
  holds: (term: Timetable) => boolean,
  words = '',
): readonly Timetable[] {
  const named = termsNamed(terms, words);
  const meant = named.length > 0 ? named : terms;
  const holding = meant.filter(holds);
  if (holding.length > 0) return holding;
  // Between two terms: the one that begins last, and those beside it.
  const [last] = meant;
  return last ? meant.filter(term => last.covers(term.termStart) || term.covers(last.termStart)) : [];
}

/**
 * The terms that the words name by something that not all have in their names: 妹妹 of 妹妹三年级, and of her terms before.
 * Whoever says more of one means that alone: 妹妹二年级.
 */
function termsNamed(terms: readonly Timetable[], words: string): readonly Timetable[] {
  const isTelling = (part: string) => words.includes(part) && !terms.every(({ name }) => name.includes(part));
  const known = terms.map(term => {
    const parts = [...term.name.matchAll(pairs)].map(([, pair = '']) => pair);
    return { term, said: new Set([...parts, term.name].filter(isTelling)) };
  });
  return known
    .filter(({ said }) => said.size > 0)
    .filter(({ said }) => !known.some(other => other.said.size > said.size && isPartOf(said, other.said)))
    .map(({ term }) => term);
}

function isPartOf(some: ReadonlySet<string>, all: ReadonlySet<string>): boolean {
  return [...some].every(one => all.has(one));
}

/** Finds where a part of a name ends. A class or year is a part itself; 三（1）班 stays whole. */
const partEnd =
  /([一二三四五六七八九十\d]+年级|[初高][一二三]|\d{4}年?(?:[春夏秋冬]季?(?:学期)?)?)|[\s·・|/，,_-]+|[（(](?!\d{1,2}[）)])|(?<![（(]\d{1,2})[）)]/u;

/**
 * What tells the lessons of a term from those of the others, short enough for a day of the month: 妹妹 of 妹妹一年级 beside
 * 哥哥三年级. Empty where nothing does.
 */
export function nameBeside(term: Timetable, others: readonly Timetable[]): string {
  const partsOf = ({ name }: Timetable) => name.split(partEnd).filter(Boolean);
  const shared = new Set(others.flatMap(partsOf));
  const own = others.length > 0 ? partsOf(term).filter(part => !shared.has(part)) : [];
  return own.find(part => !partEnd.test(part)) ?? own[0] ?? '';
}
