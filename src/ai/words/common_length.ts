/** A longer name was pasted, and would take its time. */
const longestName = 40;

/**
 * Counts the characters of a name that stand in a text, in pieces of two or more: a single one of a longer name is
 * chance.
 */
export function commonLength(name: string, words: string): number {
  if (name.length > longestName) return 0;
  if (words.includes(name)) return name.length;
  for (let length = name.length - 1; length > 1; length--) {
    for (let at = 0; at + length <= name.length; at++) {
      if (!words.includes(name.slice(at, at + length))) continue;
      const others = [name.slice(0, at), name.slice(at + length)].filter(part => part.length > 1);
      return others.reduce((sum, part) => sum + commonLength(part, words), length);
    }
  }
  return 0;
}
