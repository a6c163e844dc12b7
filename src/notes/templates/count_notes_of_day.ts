import type { DateTime } from '../../base/time/date_time.ts';
import type { Note } from '../store/note.ts';

/** Counts the notes that were made or changed on this day. */
export function countNotesOfDay(notes: readonly Note[], day: DateTime): number {
  const start = day.instant;
  const end = day.addDays(1).instant;
  const isWithin = ({ instant }: DateTime) => instant >= start && instant < end;
  return notes.filter(({ createdAt, updatedAt }) => isWithin(updatedAt) || isWithin(createdAt)).length;
}
