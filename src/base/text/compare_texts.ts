/** Compares by code units, which gives the same order on every device, whatever its language. */
export function compareTexts(a: string, b: string): number {
  return Number(a > b) - Number(a < b);
}
