/** The letters of a column: "A" for 0, "AA" for 26. */
export function columnLetters(column: number): string {
  const before = Math.floor(column / 26);
  return (before > 0 ? columnLetters(before - 1) : '') + String.fromCharCode(65 + (column % 26));
}

/** The column of a cell such as "AB12", from 0. */
export function columnIndexOfCellRef(ref: string): number {
  const [letters = 'A'] = /^[A-Z]+/i.exec(ref) ?? [];
  return [...letters.toUpperCase()].reduce((index, letter) => index * 26 + letter.charCodeAt(0) - 64, 0) - 1;
}
