/*
 * Checks which day records lose their content when a period is deleted, and when a period is
 * refused because it overlaps another. All dates lie around a fixed today, 30 June 2025.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { estimateCycle } from './cycle_estimate.ts';
import { CyclePeriod } from './cycle_period.ts';
import { CycleSettings } from './cycle_settings.ts';
import { daysAfterDeletion, validatePeriodDates } from './period_changes.ts';

const june = (day: number) => DateTime.wall(2025, 6, day);
const today = june(30);
const usual = new CyclePeriod({ start: june(2), end: june(6) });

test.each([
  ['of the same period from two devices one goes without the notes', usual, [june(2)]],
  ['notes from after a forgotten end stay', new CyclePeriod({ start: june(2) }), [june(2), june(3)]],
])('%s', (_, deleted, emptied) => {
  const there = new CyclePeriod({ start: june(3), end: june(8) });
  // The ended period is deleted beside its twin, which covers 3 to 8 June, so only 2 June is
  // emptied. The open one stands alone: notes without flow do not move its proposed end, so 8 June
  // lies outside it.
  const periods = deleted.end ? [there, deleted] : [deleted];
  const dayRecords = [2, 3, 8].map(day => new CycleDayRecord({ date: june(day), notes: '早睡' }));
  const estimate = estimateCycle(periods, new CycleSettings(), today);
  const changed = daysAfterDeletion(deleted, { periods, dayRecords, estimate, today });
  expect(changed).toEqual(emptied.map(date => new CycleDayRecord({ date })));
});

test('none goes on for ever before one that begins tomorrow, as after a flight westwards', () => {
  // Day 31 of June rolls over to 1 July, the day after today.
  const data = { periods: [new CyclePeriod({ start: june(31) })], today };
  expect(() => validatePeriodDates(new CyclePeriod({ start: june(26) }), data)).toThrow('已有经期重叠');
  // With an end on 30 June, the period stops before 1 July and shares no day with the other.
  expect(() => validatePeriodDates(new CyclePeriod({ start: june(26), end: today }), data)).not.toThrow();
});
