/**
 * Gives the earlier value where the later one holds the same: what was drawn from it then need not be drawn anew. Null
 * stays null.
 */
export function kept<T extends object | null>(earlier: T | null | undefined, later: T): T {
  if (!earlier || !later) return later;
  const fields = Object.entries(later);
  const isSame =
    fields.length === Object.keys(earlier).length &&
    fields.every(([name, value]) => Object.is(Reflect.get(earlier, name), value));
  return isSame ? earlier : later;
}
