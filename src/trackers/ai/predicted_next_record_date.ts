import type { DateTime } from '../../base/time/date_time.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

/** The day of the next record: as long after the newest one as two of them usually lie apart. */
export function predictedNextRecordDate(newest: TrackerRecord, avgFrequencyDays: number): DateTime {
  return newest.time.date.addDays(Math.round(avgFrequencyDays));
}
