/** Shortens a text of the user's for quoting it in a sentence: of a long one the beginning and the end are left. */
export function shortened(text: string, most: number): string {
  if (text.length <= most) return text;
  const half = Math.floor(most / 2);
  const [beginning, end] = [text.slice(0, half), text.slice(-half)];
  // Drops half a surrogate pair at the cut, which would be drawn as a question mark.
  return `${beginning.replace(/[\ud800-\udbff]$/, '')}…${end.replace(/^[\udc00-\udfff]/, '')}`;
}
