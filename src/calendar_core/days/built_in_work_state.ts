/*
 * Expands short lists of announced days into one mark per date and wraps them, as the module
 * loads, in the snapshot with which a StatutoryDayTable starts. Snapshots applied there later
 * replace its days year by year.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from './calendar_dates.ts';
import { type StatutoryDayMark, WorkStateSnapshot } from './work_state_snapshot.ts';

/**
 * The days off and the workdays that make up for them, as the State Council announces them each autumn: month and day,
 * ranges with both ends.
 */
const announced: readonly { year: number; off: string; work: string }[] = [
  {
    year: 2025,
    off: '0101 0128-0204 0404-0406 0501-0505 0531-0602 1001-1008',
    work: '0126 0208 0427 0928 1011',
  },
  {
    year: 2026,
    off: '0101-0103 0215-0223 0404-0406 0501-0505 0619-0621 0925-0927 1001-1007',
    work: '0104 0214 0228 0509 0920 1010',
  },
  {
    year: 2027,
    off: '0101-0103 0205-0213 0403-0405 0501-0505 0609 0915 1001-1007',
    work: '0131 0214 0508 0926 1009',
  },
];

export const builtInWorkStateSnapshot = new WorkStateSnapshot(
  '2611',
  new Map(
    announced.flatMap(({ year, off, work }) => [...marks(year, off, '休'), ...marks(year, work, '班')]),
  ),
);

function marks(year: number, ranges: string, mark: StatutoryDayMark): [string, StatutoryDayMark][] {
  return ranges.split(' ').flatMap(range => {
    // A day without a dash is its own last day. Both ends get the same year, so a range cannot
    // cross New Year.
    const [first = '', last = first] = range.split('-').map(monthAndDay => `${year}${monthAndDay}`);
    const days: [string, StatutoryDayMark][] = [];
    // Keys of eight digits compare as text in date order: 0128-0204 of 2025 gives eight days,
    // 20250128 to 20250204.
    for (let day = DateTime.parse(first); day && compactDateKey(day) <= last; day = day.addDays(1)) {
      days.push([compactDateKey(day), mark]);
    }
    return days;
  });
}
