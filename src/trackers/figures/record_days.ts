import type { DateTime } from '../../base/time/date_time.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

/** Calendar days since the record: 1 for yesterday, below 0 for days to come. */
export function recordAge({ epochDay }: TrackerRecord, today: DateTime): number {
  return today.epochDay - epochDay;
}

/** Tells when a record was made: 今天, 昨天, 5天前, 1天后. */
export function relativeDayLabel(record: TrackerRecord, today: DateTime): string {
  return relativeDayWord(-recordAge(record, today), -1, 0);
}

/** Days between the first and the last record of a sorted list. */
export function recordSpanDays(records: readonly TrackerRecord[]): number {
  const [first] = records;
  const last = records.at(-1);
  return first && last ? Math.abs(first.epochDay - last.epochDay) : 0;
}

/** How much time lies between two records: 同天, 3天, 约2个月, 约1年1个月. */
export function gapLabel(days: number): string {
  if (days === 0) return '同天';
  if (days < 30) return `${days}天`;
  const months = Math.round((days % 365) / 30);
  // The rest of a year may round up to a whole year.
  const years = Math.floor(days / 365) + Math.floor(months / 12);
  const yearText = years > 0 ? `${years}年` : '';
  return `约${yearText}${months % 12 > 0 ? `${months % 12}个月` : ''}`;
}

/** The length of the latest run of days with records, also when it has ended. Days to come do not count. */
export function dayStreak(newestFirst: readonly TrackerRecord[], today: DateTime): number {
  const [newest] = newestFirst;
  if (!newest) return 0;
  const start = Math.min(newest.epochDay, today.epochDay);
  let streak = 0;
  for (const { epochDay } of newestFirst) {
    if (epochDay < start - streak) break;
    if (epochDay === start - streak) streak++;
  }
  return streak;
}
