/*
 * Condenses a tracker record into small plain objects, with empty fields left out.
 * describedRecordFacts builds on recordFacts and adds the description; withoutDescription takes it
 * off again.
 */
import { clockText } from '../../calendar_core/days/date_texts.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordNumber } from '../figures/record_number.ts';

const longestDescription = 160;

export interface RecordFacts {
  readonly date: string;
  readonly time: string;
  readonly type?: string;
  readonly value?: number;
  readonly unit?: string;
  readonly desc?: string;
  readonly descTruncated?: true;
}

export function recordFacts(record: TrackerRecord): RecordFacts {
  const { time } = record;
  const type = record.type.trim();
  // Null leaves out value and unit together.
  const value = recordNumber(record);
  return {
    date: time.formatDateKey(),
    time: clockText(time),
    ...(type !== '' && { type }),
    ...(value !== null && { value, unit: record.unit.trim() }),
  };
}

export function describedRecordFacts(record: TrackerRecord): RecordFacts {
  // Splits by code point, so the cut at 160 never halves a surrogate pair.
  const characters = [...record.desc];
  return {
    ...recordFacts(record),
    ...(characters.length > 0 && { desc: characters.slice(0, longestDescription).join('') }),
    ...(characters.length > longestDescription && { descTruncated: true }),
  };
}

/**
 * The mark stays behind to tell that there was a text, even one that was short enough.
 */
export function withoutDescription({ desc, ...facts }: RecordFacts): RecordFacts {
  return desc === undefined ? facts : { ...facts, descTruncated: true };
}
