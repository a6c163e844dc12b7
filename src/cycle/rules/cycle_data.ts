import type { DateTime } from '../../base/time/date_time.ts';
import type { CycleDayRecord } from './cycle_day_record.ts';
import type { CycleEstimate } from './cycle_estimate.ts';
import type { CyclePeriod } from './cycle_period.ts';
import type { CycleSettings } from './cycle_settings.ts';

/** What the rules are asked about. `CycleManager` has all of it. */
export interface CycleData {
  /** All periods, the newest first. */
  readonly periods: readonly CyclePeriod[];
  readonly dayRecords: readonly CycleDayRecord[];
  readonly currentSettings: CycleSettings;
  readonly estimate: CycleEstimate;
  readonly today: DateTime;
  dayRecordOn(day: DateTime): CycleDayRecord | null;
}

export function periodOn(
  day: DateTime,
  { periods, today }: Pick<CycleData, 'periods' | 'today'>,
): CyclePeriod | null {
  return periods.find(period => period.contains(day, today)) ?? null;
}

/** Whether the user has said that the period was on this day. Null without an answer. */
export function recordedAnswerOn(
  day: DateTime,
  data: Pick<CycleData, 'periods' | 'today' | 'dayRecordOn'>,
): boolean | null {
  if (periodOn(day, data)) return true;
  return data.dayRecordOn(day)?.menstruating === false ? false : null;
}
