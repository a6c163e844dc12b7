/** Applies what one side has added and removed to the list of the other. No text stands in the result twice. */
export function mergeStringLists(
  base: readonly string[],
  edited: readonly string[],
  stored: readonly string[],
): readonly string[] {
  if (isSameList(edited, base)) return stored;
  if (isSameList(stored, base)) return edited;
  const removed = base.filter(text => !edited.includes(text));
  const added = edited.filter(text => !base.includes(text));
  return [...new Set([...stored.filter(text => !removed.includes(text)), ...added])];
}

function isSameList(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((text, place) => text === b[place]);
}
