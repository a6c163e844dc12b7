/*
 * Builds one record for each day before today, adds a period at every 28th of them, and writes all
 * rows for the guest account in a single call.
 */
import type { DateTime } from '../src/base/time/date_time.ts';
import { CycleDayRecord } from '../src/cycle/rules/cycle_day_record.ts';
import { CyclePeriod } from '../src/cycle/rules/cycle_period.ts';
import { CycleReminderState } from '../src/cycle/rules/cycle_reminder_state.ts';
import { CycleDatabase, guestAccount } from '../src/cycle/store/cycle_database.ts';
import { CycleEntityRow } from '../src/cycle/store/cycle_entity_row.ts';
import type { Databases } from '../src/platform/sqlite.ts';

const days = 3650;

/** Writes the notes of ten years, with a period every four weeks and a note on each day. */
export async function writeDailyNotes(databases: Databases, today: DateTime): Promise<void> {
  const records = Array.from({ length: days }, (_, day) => {
    // Day 0 lies 3650 days back and day 3649 is yesterday, so today itself stays without a note.
    const date = today.addDays(day - days);
    const feelings = {
      flowLevel: day % 6,
      painLevel: day % 5,
      symptoms: ['headache'],
      notes: `第 ${day} 天`,
    };
    const record = new CycleDayRecord({ date }).withFeelings(feelings);
    // A start needs 28 more days before today: day 3612 is the last one, since 3640 + 28 exceeds
    // 3650.
    const isStart = day % 28 === 0 && day + 28 <= days;
    return isStart ? [record, new CyclePeriod({ start: date, end: date.addDays(4) })] : [record];
  });
  const state = { remoteId: 0, dirty: true, deleted: false, revision: 1 };
  const rows = records.flat().map(record => new CycleEntityRow(record.toJson(), state));
  await new CycleDatabase(databases).write(guestAccount, rows, new CycleReminderState());
}
