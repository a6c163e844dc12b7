/** Texts that users have written, as a sentence quotes them: of a long one the beginning and the end. */
export function shortened(text: string, most: number): string {
  if (text.length <= most) return text;
  const half = Math.floor(most / 2);
  const [beginning, end] = [text.slice(0, half), text.slice(-half)];
  // Half a character would be drawn as a question mark.
  return `${beginning.replace(/[\ud800-\udbff]$/, '')}…${end.replace(/^[\udc00-\udfff]/, '')}`;
}
