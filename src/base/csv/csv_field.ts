/** A cell as it stands in a file. */
export function csvEscapeField(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** A line of a file. */
export function encodeCsvRow(cells: readonly string[]): string {
  return cells.map(csvEscapeField).join(',');
}

/** What a spreadsheet would compute; Chinese ones take the wide signs, too. */
const formula = /^'*[=+\-@＝＋－＠\t\r]/;

/** For what the user has written: a spreadsheet would take "-买菜" for a formula, and "=..." might do anything. */
export function guardSpreadsheetText(text: string): string {
  return formula.test(text) ? `'${text}` : text;
}

export function csvTextField(text: string): string {
  return csvEscapeField(guardSpreadsheetText(text));
}

/** The text that was guarded. */
export function readCsvText(cell: string): string {
  return cell.startsWith("'") && formula.test(cell) ? cell.slice(1) : cell;
}
