/** Three versions of a thing that two devices have changed apart. `mine` is sent to the cloud later than `theirs`. */
export interface Apart<T> {
  readonly mine: T;
  readonly theirs: T;
  readonly previous: T;
}

/**
 * The fields that `mine` has changed, to be copied into `theirs`. When one field of a group has changed, all of the
 * group are copied.
 */
export function changedParts<T extends object, Name extends keyof T>(
  { mine, previous }: Pick<Apart<T>, 'mine' | 'previous'>,
  groups: readonly (readonly Name[])[],
): Partial<Pick<T, Name>> {
  const changed = groups.filter(group => group.some(name => !isSame(mine[name], previous[name])));
  return Object.fromEntries(changed.flat().map(name => [name, mine[name]])) as Partial<Pick<T, Name>>;
}

interface Naming<T> {
  /** A name that the item keeps, however it is changed. */
  nameOf(item: T): string | number;
  /** Merges an item that both sides have. */
  merge(versions: Apart<T>): T;
  /** Whether an item is unchanged. When missing, all of its fields are compared. */
  isSame?(item: T, previous: T): boolean;
}

/**
 * Merges two lists of items with names. What was added on either side is in the result; what one side has removed is
 * gone, unless the other side has changed it.
 */
export function mergeNamed<T>(
  { mine, theirs, previous }: Apart<readonly T[]>,
  { nameOf, merge, isSame: isUnchanged = isSame }: Naming<T>,
): readonly T[] {
  const [own, other, former] = [mine, theirs, previous].map(
    items => new Map(items.map(item => [nameOf(item), item])),
  ) as [Map<string | number, T>, Map<string | number, T>, Map<string | number, T>];
  const isReordered =
    mine.flatMap(item => (former.has(nameOf(item)) ? nameOf(item) : [])).join('\n') !==
    previous.flatMap(item => (own.has(nameOf(item)) ? nameOf(item) : [])).join('\n');
  const [order, added] = isReordered ? [mine, theirs] : [theirs, mine];
  return inOrder(order.map(nameOf), added.map(nameOf)).flatMap(name => {
    const [here, there, before] = [own.get(name), other.get(name), former.get(name)];
    if (here === undefined || there === undefined) {
      const left = here ?? there;
      return left === undefined || (before !== undefined && isUnchanged(left, before)) ? [] : [left];
    }
    return [before === undefined ? here : merge({ mine: here, theirs: there, previous: before })];
  });
}

/** All names in one order: each one that only `others` has follows the name that it follows there. */
function inOrder<Name>(names: readonly Name[], others: readonly Name[]): readonly Name[] {
  const all = [...names];
  for (const [at, name] of others.entries()) {
    if (all.includes(name)) continue;
    const before = others[at - 1];
    all.splice(before === undefined ? 0 : all.indexOf(before) + 1, 0, name);
  }
  return all;
}

function isSame(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
