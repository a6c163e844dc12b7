/** Names and titles are one line: line breaks, with the blanks around them, become one space. */
export function collapseLineBreaks(text: string): string {
  // Many blanks without a line break are looked at only once.
  return text.replace(/(?<![ \t\f\v])[ \t\f\v]*[\r\n\u2028\u2029][\r\n\u2028\u2029 \t\f\v]*/g, ' ');
}
