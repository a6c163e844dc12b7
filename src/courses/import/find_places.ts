interface Item {
  readonly uuid: string;
}

/**
 * Finds where the items of a file go, by their uuids there: to an item that is present, or to a new uuid. What makes
 * two items alike is given in the order in which it counts.
 */
export type FindPlaces = <T extends Item>(
  items: readonly T[],
  present: readonly T[],
  likeness: readonly [first: (item: T) => string, ...others: ((item: T) => string)[]],
) => ReadonlyMap<string, string>;

export const allNew: FindPlaces = items => new Map(items.map(({ uuid }) => [uuid, crypto.randomUUID()]));

/**
 * Leads each item to the same one, else to one like it that nothing else has gone to, else to where one like it has
 * gone.
 */
export const whereAlike: FindPlaces = (items, present, [likeness, ...others]) => {
  const known = new Set(present.map(({ uuid }) => uuid));
  const places = new Map(items.filter(({ uuid }) => known.has(uuid)).map(({ uuid }) => [uuid, uuid]));
  const place = (findPlace: (item: (typeof items)[number]) => string | undefined) => {
    for (const item of items) {
      const uuid = places.get(item.uuid) ?? findPlace(item);
      if (uuid !== undefined) places.set(item.uuid, uuid);
    }
  };
  const placeInFree = (keyOf: typeof likeness) => {
    const taken = new Set(places.values());
    const free = new Map<string, string[]>();
    for (const item of present) {
      if (!taken.has(item.uuid)) free.set(keyOf(item), [...(free.get(keyOf(item)) ?? []), item.uuid]);
    }
    place(item => free.get(keyOf(item))?.shift());
  };

  placeInFree(likeness);
  const shared = new Map(
    items.flatMap(item => {
      const uuid = places.get(item.uuid);
      return uuid === undefined ? [] : [[likeness(item), uuid] as const];
    }),
  );
  place(item => shared.get(likeness(item)));
  for (const keyOf of others) placeInFree(keyOf);
  place(item => {
    const uuid = shared.get(likeness(item)) ?? crypto.randomUUID();
    shared.set(likeness(item), uuid);
    return uuid;
  });
  return places;
};
