import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CycleDayRecord } from './cycle_day_record.ts';

/** What was filled in of the last 90 days. */
export interface CycleFeelingsSummary {
  /** The first and the last of these days, both included. */
  readonly windowStart: DateTime;
  readonly windowEnd: DateTime;
  readonly daysWithRecords: number;
  readonly daysWithNotes: number;
  /** How many days had each level, from 1 to 5, in this order. */
  readonly flowLevelDays: ReadonlyMap<number, number>;
  readonly painLevelDays: ReadonlyMap<number, number>;
  /** How many days had each symptom, by its key, the most frequent first. */
  readonly symptomDays: ReadonlyMap<string, number>;
}

const windowDays = 90;

export function summarizeFeelings(
  dayRecords: readonly CycleDayRecord[],
  today: DateTime,
): CycleFeelingsSummary {
  const windowStart = today.addDays(1 - windowDays);
  const records = dayRecords.filter(
    ({ date }) => date.daysSince(windowStart) >= 0 && today.daysSince(date) >= 0,
  );
  const symptomDays = [...countEach(records.flatMap(({ symptoms }) => [...new Set(symptoms)]))];
  return {
    windowStart,
    windowEnd: today,
    daysWithRecords: records.filter(({ hasContent }) => hasContent).length,
    daysWithNotes: records.filter(({ notes }) => notes.trim() !== '').length,
    flowLevelDays: countLevels(records.map(({ flowLevel }) => flowLevel)),
    painLevelDays: countLevels(records.map(({ painLevel }) => painLevel)),
    symptomDays: new Map(symptomDays.sort(([a, days], [b, others]) => others - days || compareTexts(a, b))),
  };
}

function countLevels(levels: readonly number[]): ReadonlyMap<number, number> {
  return countEach(levels.filter(level => level > 0).sort((a, b) => a - b));
}

function countEach<Key>(keys: readonly Key[]): ReadonlyMap<Key, number> {
  const counts = new Map<Key, number>();
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}
