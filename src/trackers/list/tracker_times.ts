import type { DateTime } from '../../base/time/date_time.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

export type RecordTimeFilter = 'all' | 'today' | 'last7Days';

export function recordMatchesTimeFilter(
  scope: RecordTimeFilter,
  record: TrackerRecord,
  today: DateTime,
): boolean {
  if (scope === 'all') return true;
  const age = today.epochDay - record.epochDay;
  return age >= 0 && age < (scope === 'today' ? 1 : 7);
}

/**
 * Whether an item belongs to the scope. What counts is the newest of its records (`newestFirst`) that is not of a day
 * to come.
 */
export function itemMatchesTimeFilter(
  scope: RecordTimeFilter,
  newestFirst: readonly TrackerRecord[],
  today: DateTime,
): boolean {
  if (scope === 'all') return true;
  const latest = newestFirst.find(({ epochDay }) => epochDay <= today.epochDay);
  return latest !== undefined && recordMatchesTimeFilter(scope, latest, today);
}

/** How long ago an item was last recorded: 今天, 1天前. */
export function itemAgeLabel(newest: TrackerRecord | undefined, today: DateTime): string {
  if (!newest?.hasDay) return '暂无记录';
  return relativeDayWord(newest.epochDay - today.epochDay, 0, 0);
}
