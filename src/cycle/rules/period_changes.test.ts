import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { CycleDayRecord } from './cycle_day_record.ts';
import { CyclePeriod } from './cycle_period.ts';
import { daysAfterDeletion } from './period_changes.ts';

test('of the same period from two devices one can be deleted without the notes', () => {
  const june = (day: number) => DateTime.wall(2025, 6, day);
  const [here, there] = [
    new CyclePeriod({ start: june(2), end: june(6) }),
    new CyclePeriod({ start: june(3), end: june(8) }),
  ];
  const dayRecords = [2, 3, 8].map(day => new CycleDayRecord({ date: june(day), notes: '早睡' }));
  const data = { periods: [there, here], dayRecords, today: june(30) };
  expect(daysAfterDeletion(here, data)).toEqual([new CycleDayRecord({ date: june(2) })]);
});
