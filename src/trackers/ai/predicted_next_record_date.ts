import type { DateTime } from '../../base/time/date_time.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

/** So many days after the newest record as usually lie between two of them. */
export function predictedNextRecordDate(newest: TrackerRecord, avgFrequencyDays: number): DateTime {
  return newest.time.date.addDays(Math.round(avgFrequencyDays));
}
