/*
 * Computes the records from their number alone, so that each run gets the same ones relative to
 * today.
 */
import type { DateTime } from '../src/base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../src/trackers/data/tracker_record.ts';

/** 20,000 records of 200 trackers, some of which have many more than others. */
export function manyRecords(today: DateTime): readonly TrackerRecord[] {
  return Array.from({ length: 20_000 }, (_, number) => {
    // Squaring crowds the low numbers: record 500 gives 0.5, then 0.25, then tracker 50, so half
    // the records share 50 trackers.
    const name = `追踪 ${Math.floor((((number * 7919) % 1000) / 1000) ** 2 * 200)}`;
    const time = today.addDays(-(number % 900)).with({ hour: number % 24, minute: number % 60 });
    return new TrackerRecord({
      name,
      type: '类别',
      value: `${number % 90}`,
      unit: '分钟',
      ...recordTimeOf(time),
    });
  });
}
