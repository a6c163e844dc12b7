/*
 * Checks which ranges survive when more days are asked for than are kept.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { KnownRanges } from './known_ranges.ts';

// Each page has 42 days, so 28 pages (1,176 days) fit into 1,200. Of pages 0 to 29, pages 2 to 29
// remain; the two centuries are too long to be kept at all.
test('the last pages are kept, and a search over all years leaves them alone', () => {
  const ranges = new KnownRanges();
  const monthPage = (month: number) =>
    ranges.between(DateTime.wall(2025, month), DateTime.wall(2025, month, 42));
  const pages = Array.from({ length: 30 }, (_, month) => monthPage(month));
  ranges.between(DateTime.wall(1900), DateTime.wall(2100));
  expect(monthPage(29)).toBe(pages[29]);
  expect(monthPage(2)).toBe(pages[2]);
  expect(monthPage(1)).not.toBe(pages[1]);
});
