/** Adds all that are shown to the chosen ones or, when they are all chosen already, chooses none. */
export function toggleAll<T>(chosen: ReadonlySet<T>, shown: readonly T[]): ReadonlySet<T> {
  const all = new Set([...chosen, ...shown]);
  return all.size === chosen.size ? new Set() : all;
}
