interface Timed {
  readonly time: number;
}

/** The earliest in order, one for each key: of several the earliest, else the first. */
export function selectEarliestUnique<Item extends Timed>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
  limit: number,
): readonly Item[] {
  if (limit < 1) return [];
  const times = new Float64Array(items.length);
  for (const [index, { time }] of items.entries()) times[index] = time;
  times.sort();
  // Thousands wait, and to sort them all would take longer than everything else about a change.
  for (let count = limit; ; count *= 2) {
    const latest = times[count - 1] ?? Number.POSITIVE_INFINITY;
    const near = items.filter(({ time }) => time <= latest).sort((a, b) => a.time - b.time);
    const unique = new Map<string, Item>();
    for (const item of near) {
      const key = keyOf(item);
      if (!unique.has(key)) unique.set(key, item);
    }
    if (unique.size >= limit || count >= items.length) return [...unique.values()].slice(0, limit);
  }
}
