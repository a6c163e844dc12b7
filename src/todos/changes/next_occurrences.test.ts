import { afterEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import type { TodoFields } from '../../events/model/todo_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { at, ruleOf, seriesContext } from '../../events/series/fixtures/series.ts';
import { NextOccurrences } from './next_occurrences.ts';

const zone = deviceTimeZone();
// The device zone is shared state: a test that changes it must not leave it to the next one.
afterEach(() => setDeviceTimeZone(zone));

function openOccurrences(now = '2025-06-18T09:00') {
  const clock = new ManualClock(at(now).instant);
  return { clock, next: new NextOccurrences(seriesContext, clock).of };
}

const daily = ruleOf({ frequency: 'daily' });
const weekly = ruleOf({ frequency: 'weekly' });
const lunar = new SpecialDateData({ type: 'none', isLunar: true, lunarMonth: 5, lunarDay: 5 });

test.each<[string, string, Partial<TodoFields>, string | null, number]>([
  ['no date', '', {}, null, -1],
  ['a single one, also when it is done', '2025-06-10T08:00', { isCompleted: true }, '2025-06-10', -8],
  ['nothing done yet', '2025-06-11T08:00', { recurrence: daily }, '2025-06-11', -7],
  [
    'done until yesterday',
    '2025-06-11T08:00',
    { recurrence: daily, repeatOffsetDate: at('2025-06-17T23:59') },
    '2025-06-18',
    0,
  ],
  [
    'done for decades',
    '1990-01-01T08:00',
    { recurrence: daily, repeatOffsetDate: at('2025-06-18') },
    '2025-06-19',
    1,
  ],
  [
    'excluded days',
    '2025-06-11T08:00',
    { recurrence: weekly, exDates: [at('2025-06-11'), at('2025-06-18T08:00')] },
    '2025-06-25',
    7,
  ],
  [
    'the last one is done',
    '2025-06-11',
    { recurrence: ruleOf({ frequency: 'daily', count: 3 }), repeatOffsetDate: at('2025-06-13') },
    null,
    999_999,
  ],
  [
    'workdays only',
    '2025-09-30',
    {
      recurrence: ruleOf({ frequency: 'daily', dateFilter: 'legalWorkday' }),
      repeatOffsetDate: at('2025-09-30'),
    },
    '2025-10-09',
    113,
  ],
  [
    'lunar',
    '2025-05-31',
    {
      allDay: true,
      recurrence: ruleOf({ frequency: 'yearly' }),
      specialData: lunar,
      repeatOffsetDate: at('2025-05-31'),
    },
    '2026-06-19',
    366,
  ],
])('%s', (_, start, fields, date, daysUntil) => {
  const { next } = openOccurrences();
  const found = next(new TodoItem({ ...fields, start: start ? at(start) : null }));
  expect([found.date?.formatDateKey() ?? null, found.daysUntil]).toEqual([date, daysUntil]);
});

test('days are counted to midnight, on the calendar of the device', () => {
  const shanghai = { start: at('2025-03-11T01:00'), startTimezone: 'Asia/Shanghai' };
  const call = new TodoItem({ ...shanghai, recurrence: weekly });
  const day = new TodoItem({ ...shanghai, allDay: true });
  setDeviceTimeZone(findZone('Asia/Shanghai') ?? zone);
  const { clock, next } = openOccurrences('2025-03-09T23:00');
  expect([next(call).daysUntil, next(day).daysUntil]).toEqual([2, 2]);
  expect(next(call)).toBe(next(call));

  // In New York the clocks go forward on this day, and the call comes in the afternoon before.
  setDeviceTimeZone(findZone('America/New_York') ?? zone);
  expect([next(call).daysUntil, next(day).daysUntil]).toEqual([1, 2]);
  // The 9th has only 23 hours there, so a remembered day that ended 24 hours after it began would
  // still count from the 9th here.
  clock.advance(at('2025-03-10T00:00').instant - clock.instant);
  expect([next(call).daysUntil, next(day).daysUntil]).toEqual([0, 1]);
});
