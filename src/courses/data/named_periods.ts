import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readFlexibleInt, readFlexibleText } from './flexible_values.ts';
import type { PeriodTime, Timetable } from './timetable.ts';

/** A period of a lesson. Its number may change, and by its id the lesson finds it again. */
export interface NamedPeriod {
  readonly index: number;
  readonly id: string;
}

export function readNamedPeriods(value: unknown): readonly NamedPeriod[] {
  const named = Array.isArray(value) ? value.filter(isJsonObject) : [];
  return named.map(({ index, id }) => ({ index: readFlexibleInt(index), id: readFlexibleText(id) }));
}

export function namedPeriodsJson(named: readonly NamedPeriod[]): JsonObject {
  return named.length > 0 ? { named_periods: named } : {};
}

/**
 * An id for each period. One without an id is known by its name: versions of the app that give no ids keep the names
 * when they insert other periods.
 */
export function idsOfPeriods(periods: readonly PeriodTime[]): readonly string[] {
  const given = periods.map(({ id }) => id);
  const ids: string[] = [];
  for (const [at, { id, name, index }] of periods.entries()) {
    const isOwn = id !== '' && !ids.includes(id);
    const isFree = name !== '' && !ids.includes(name) && !given.includes(name);
    ids.push(isOwn ? id : isFree ? name : `${name} ${index} ${at}`);
  }
  return ids;
}

/** The periods of a term, by number and by id. */
export class TermPeriods {
  private readonly ids: ReadonlyMap<number, string>;
  private readonly indexes: ReadonlyMap<string, number>;

  constructor(private readonly term: Timetable) {
    const ids = idsOfPeriods(term.periods);
    this.ids = new Map(term.periods.map(({ index }, at) => [index, ids[at] ?? '']));
    this.indexes = new Map(term.periods.map(({ index }, at) => [ids[at] ?? '', index]));
  }

  /**
   * Whether the numbers go with the ids. If not, a version of the app that knows no ids has numbered the periods: it
   * has given all lessons their new numbers, but left the ids beside them as they were.
   */
  get areNumberedWithIds(): boolean {
    return this.term.periods.every(({ index, idIndex }) => index === idIndex);
  }

  /** The period that has this number now. */
  name(index: number): NamedPeriod {
    return { index, id: this.ids.get(index) ?? '' };
  }

  nameAll(...numbers: readonly number[]): readonly NamedPeriod[] {
    return distinctPeriods(...numbers.map(number => this.name(number)));
  }

  /** The period that was meant by this number, with the one that it has now. */
  find(number: number, named: readonly NamedPeriod[]): NamedPeriod {
    const meant = named.find(({ index }) => index === number);
    let id = meant?.id;
    for (let steps = 0; id !== undefined && steps < 100; steps++) {
      const index = this.indexes.get(id);
      if (index !== undefined) return { index, id };
      id = this.term.periodHeirs[id];
    }
    // The term with this period may be still to come.
    return meant ?? this.name(number);
  }
}

/** These periods, each once, without numbers that no period has. */
export function distinctPeriods(...periods: readonly NamedPeriod[]): readonly NamedPeriod[] {
  return periods.filter(
    ({ index, id }, at) => id !== '' && periods.findIndex(other => other.index === index) === at,
  );
}
