/**
 * Keeps a month's height between 280 and 1280 pixels, so 5000 becomes 1280.
 */
const leastMonthHeight = 280;
const mostMonthHeight = 1280;

export function limitMonthHeight(height: number): number {
  return Math.min(Math.max(height, leastMonthHeight), mostMonthHeight);
}
