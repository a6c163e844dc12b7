/** The earlier value where the later one holds the same: what was drawn from it then need not be drawn anew. */
export function kept<T extends object>(earlier: T | undefined, later: T): T {
  if (!earlier) return later;
  const fields = Object.entries(later);
  const isSame =
    fields.length === Object.keys(earlier).length &&
    fields.every(([name, value]) => Object.is(Reflect.get(earlier, name), value));
  return isSame ? earlier : later;
}
