/** Removes some words from a text. They may overlap. */
export function withoutSpans(
  text: string,
  spans: readonly { readonly start: number; readonly end: number }[],
  instead = '',
): string {
  let rest = '';
  let from = 0;
  for (const { start, end } of [...spans].sort((a, b) => a.start - b.start)) {
    if (start >= from) rest += text.slice(from, start) + instead;
    from = Math.max(from, end);
  }
  return rest + text.slice(from);
}
