/*
 * Runs three-way merges from start to end. Each case stores a common base, puts the changes of
 * this device on top, pulls the version of the other device and looks for the expected records in
 * what results. The helpers build records in June 2025 with fixed keys, so that the versions in a
 * case meet in the same record.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayRecord } from '../rules/cycle_day_record.ts';
import type { CycleRecord } from '../rules/cycle_entity.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import { CycleEntityRow } from './cycle_entity_row.ts';
import { CycleRecords } from './cycle_records.ts';
import { rowsAfterPull } from './pulled_rows.ts';

const june = (day: number) => DateTime.wall(2025, 6, day);
/**
 * One uuid for all periods makes them versions of one period, not several that might overlap.
 */
const period = (start: number, end: number) =>
  new CyclePeriod({ uuid: '11111111-1111-4111-8111-111111111111', start: june(start), end: june(end) });
const answered = (day: number, isYes: boolean) =>
  new CycleDayRecord({ date: june(day) }).withMenstruating(isYes);
/**
 * All notes are on 1 June, so the versions in a case compete for the same day.
 */
const noted = (notes: string, flowLevel = 0, ...symptoms: string[]) =>
  new CycleDayRecord({ date: june(1) }).withFeelings({ notes, flowLevel, symptoms });
const rule = (id: string, reminderDays: number, reminderMinutes: number) =>
  new CycleSettings({
    ...{ reminderRuleId: id, reminderTimezone: 'Asia/Shanghai', remindersEnabled: true },
    ...{ reminderDays, reminderMinutes },
  });

/**
 * A version lists only the records that matter to its case. With an end on the 16th here and the
 * 17th there, for example, the 17th holds, because that day is answered with yes.
 */
type Version = readonly CycleRecord[];

/** What both began with, what was made of it here, what elsewhere, and what holds. */
test.each<[string, Version, Version, Version, Version]>([
  ['moved here, longer there', [period(10, 15)], [period(3, 8)], [period(10, 16)], [period(3, 8)]],
  [
    '来了 on the next day here, and there on the one after',
    [period(10, 15)],
    [period(10, 16), answered(16, true)],
    [period(10, 17), answered(17, true)],
    [period(10, 17), answered(16, true), answered(17, true)],
  ],
  [
    '来了 there, but it had ended here',
    [period(10, 15)],
    [period(10, 13), answered(14, false)],
    [period(10, 16), answered(16, true)],
    [period(10, 13), answered(14, false), answered(16, true)],
  ],
  [
    'an earlier start here, 没来 near the end there',
    [period(10, 15)],
    [period(9, 15)],
    [period(10, 13), answered(14, false)],
    [period(9, 13), answered(14, false)],
  ],
  [
    '没来 near the end here, a later start there',
    [period(10, 15)],
    [period(10, 13), answered(14, false)],
    [period(11, 15)],
    [period(11, 13), answered(14, false)],
  ],
  [
    'a start here that lies behind the end there',
    [period(10, 15)],
    [period(13, 15)],
    [period(10, 11), answered(12, false)],
    [period(13, 15), answered(12, false)],
  ],
  [
    'a week earlier here, 来了 there',
    [period(10, 15)],
    [period(3, 8)],
    [period(10, 16), answered(16, true)],
    [period(3, 8), answered(16, true)],
  ],
  ['cleared here, written there', [noted('疼', 1)], [noted('')], [noted('疼，早睡', 1)], [noted('疼，早睡')]],
  [
    'how strong it was, and symptoms',
    [noted('', 2)],
    [noted('', 1, 'headache')],
    [noted('', 4, 'sleep')],
    [noted('', 1, 'headache', 'sleep')],
  ],
  ['reminders', [rule('a', 3, 480)], [rule('b', 1, 480)], [rule('c', 5, 600)], [rule('b', 1, 480)]],
])('%s', (_, base, mine, theirs, end) => {
  // Rows as they come from the cloud, with nothing left to send.
  const rowOf = (record: CycleRecord) =>
    new CycleEntityRow(record.toJson(), { remoteId: 1, dirty: false, deleted: false, revision: 1 });
  const before = new CycleRecords(base.map(rowOf));
  // Local changes have to go through rowFor: rowsAfterPull merges only rows that are dirty, and
  // those of rowOf are not.
  const stored = before.with(mine.map(record => before.rowFor(record, 2)));
  const after = stored.with(rowsAfterPull(stored, theirs.map(rowOf), 3));
  const shown = [...after.periods, ...after.dayRecords, after.settings].map(record => record.toJson());
  // Further records do not fail a case. The settings, for one, are in the list even where a case
  // is about periods.
  expect(shown).toEqual(expect.arrayContaining(end.map(record => record.toJson())));
});
