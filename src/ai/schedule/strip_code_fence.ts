/** Removes the fence in which models like to wrap a whole answer. Blocks for charts and data keep theirs. */
export function stripCodeFence(text: string): string {
  const opening = /^```(?!chart|json|mermaid)[a-zA-Z]*\n?/.exec(text);
  return opening ? text.slice(opening[0].length).replace(/```$/, '') : text;
}
