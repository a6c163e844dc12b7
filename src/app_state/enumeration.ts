/**
 * A closed set of names in a fixed order. Code compares the names themselves (`frequency === 'weekly'`); the set is
 * asked only where a value is listed, stored or read back.
 */
export class Enumeration<Member extends string> {
  constructor(
    private readonly name: string,
    readonly values: readonly Member[],
  ) {}

  indexOf(member: Member): number {
    return this.values.indexOf(member);
  }

  /** The name with that of the set, such as "CalendarAccountType.google". */
  textOf(member: Member): string {
    return `${this.name}.${member}`;
  }

  /** Reads a stored index, name or text form. Null for anything else. */
  read(stored: unknown): Member | null {
    if (typeof stored === 'number') return this.values[stored] ?? null;
    return this.values.find(member => member === stored || this.textOf(member) === stored) ?? null;
  }

  /** Reads a stored index, and nothing else. */
  at(index: unknown): Member {
    if (!Number.isInteger(index)) throw new TypeError(`${this.name} is stored as an integer`);
    const member = this.read(index);
    if (member === null) throw new RangeError(`${this.name} has no member ${index}`);
    return member;
  }
}

export type MemberOf<Values extends Enumeration<string>> = Values['values'][number];
