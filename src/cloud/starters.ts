/**
 * The records that an account has left here, after all those that every device starts with: others refer to these
 * without asking whether they are here.
 */
export function withStarters<Item>(
  left: readonly Item[],
  starters: readonly Item[],
  /** Gives the name by which all devices know a record. */
  nameOf: (record: Item) => string,
): readonly Item[] {
  const first = starters.map(starter => left.find(record => nameOf(record) === nameOf(starter)) ?? starter);
  return [...first, ...left.filter(record => !first.includes(record))];
}
