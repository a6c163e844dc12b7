/** Names and titles are one line: line breaks, with the blanks around them, become one space. */
export function collapseLineBreaks(text: string): string {
  // The look-behind keeps a long run of blanks without a line break from being searched again at each of them.
  return text.replace(/(?<![ \t\f\v])[ \t\f\v]*[\r\n\u2028\u2029][\r\n\u2028\u2029 \t\f\v]*/g, ' ');
}
