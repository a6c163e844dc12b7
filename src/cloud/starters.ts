/** Whatever an account takes along, every device has what it started with. Others name it without asking whether it is here. */
export function withStarters<Item>(
  left: readonly Item[],
  starters: readonly Item[],
  /** What names it on all devices. */
  nameOf: (record: Item) => string,
): readonly Item[] {
  const first = starters.map(starter => left.find(record => nameOf(record) === nameOf(starter)) ?? starter);
  return [...first, ...left.filter(record => !first.includes(record))];
}
