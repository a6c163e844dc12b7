/** The height of a row in points: spreadsheets allow no more. */
const greatestHeight = 409;
/** How many points one unit of a column's width has. It counts digits of the usual font. */
const digitWidth = 5.6;

/**
 * The height in points at which no text of a row is cut off. Spreadsheets find it themselves only when somebody edits the
 * row. A little more than needed does no harm: fonts differ.
 */
export function heightOfTexts(
  texts: readonly string[],
  columnWidths: readonly number[],
  least: number,
  fontSize = 11,
): number {
  const lines = texts.map((text, column) => {
    const room = ((columnWidths[column] ?? 0) * digitWidth - 10) / fontSize;
    return text.split('\n').reduce((count, line) => count + Math.max(1, Math.ceil(widthOf(line) / room)), 0);
  });
  const needed = Math.ceil(Math.max(0, ...lines) * fontSize * 1.45 + 8);
  return Math.min(greatestHeight, Math.max(least, needed));
}

/** The width of a text, counted in characters that are as wide as high, as Chinese ones are. */
function widthOf(text: string): number {
  return [...text].reduce((width, character) => width + (character > '\u10ff' ? 1 : 0.58), 0);
}
