/** The text of a cell as a file has it, in quotes where it needs them. */
export function csvEscapeField(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** A line of a file with these cells. */
export function encodeCsvRow(cells: readonly string[]): string {
  return cells.map(csvEscapeField).join(',');
}

/** The beginning of a text that a spreadsheet takes for a formula; Chinese ones know the wide signs, too. */
const formula = /^'*[=+\-@＝＋－＠\t\r]/;

/** Marks a text of the user's as no formula: a spreadsheet would take "-买菜" for one, and "=..." might do anything. */
export function guardSpreadsheetText(text: string): string {
  return formula.test(text) ? `'${text}` : text;
}

export function csvTextField(text: string): string {
  return csvEscapeField(guardSpreadsheetText(text));
}

/** The text without the mark of `guardSpreadsheetText`. */
export function readCsvText(cell: string): string {
  return cell.startsWith("'") && formula.test(cell) ? cell.slice(1) : cell;
}
