/** Models like to wrap a whole answer in a fence. The blocks at its beginning and its end are its own. */
export function stripCodeFence(text: string): string {
  const opening = /^```(?!chart|json|mermaid)[a-zA-Z]*\n?/.exec(text);
  return opening ? text.slice(opening[0].length).replace(/```$/, '') : text;
}
