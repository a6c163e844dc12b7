/** By code units: the same on every device, whatever its language. */
export function compareTexts(a: string, b: string): number {
  return Number(a > b) - Number(a < b);
}
