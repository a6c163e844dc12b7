/*
 * Checks the rules that tie the settings of a week together, on real AppSettings over a test
 * device. The first test covers the start and end of the user's own week count, the second the
 * days off at weekends.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setWeekCountEnd, setWeekCountStart, setWeekendRest, setWeekendRestType } from './week_settings.ts';

// The day not chosen is kept if the order still holds, as in the last row. Otherwise it lands five
// months away, across a year if need be: a start of 2024-08-31 asks for month 13, which is
// 2025-01-31, and an end of 2024-02-10 for month -3, which is 2023-09-10.
test.each([
  [null, null, setWeekCountStart, '2024-03-04', '2024-03-04 2024-08-04'],
  [null, null, setWeekCountEnd, '2024-12-31', '2024-07-31 2024-12-31'],
  ['2024-03-01', '2024-05-01', setWeekCountStart, '2024-08-31', '2024-08-31 2025-01-31'],
  ['2024-03-01', '2024-05-01', setWeekCountEnd, '2024-02-10', '2023-09-10 2024-02-10'],
  ['2024-03-01', '2024-05-01', setWeekCountEnd, '2024-06-30', '2024-03-01 2024-06-30'],
])('weeks counted from %s to %s: %o %s gives %s', async (start, end, choose, day, expected) => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const dayOf = (text: string | null) => text && DateTime.parse(text);
  settings.change({ customWeekStartDate: dayOf(start) || null, customWeekEndDate: dayOf(end) || null });
  choose(settings, DateTime.parse(day) ?? DateTime.wall(0));
  const { customWeekStartDate, customWeekEndDate } = settings;
  expect([customWeekStartDate, customWeekEndDate].map(date => date?.formatDateKey()).join(' ')).toBe(
    expected,
  );
});

test('big and small weeks keep the week in which they began, and leave both days off', async () => {
  await using device = await createTestDevice();
  const settings = new AppSettings(device.preferences, device.clock);
  const wednesday = DateTime.wall(2027, 1, 6);
  const state = () => [settings.weekendRestShowTypes, settings.weekendRestBigSmallWeekStartDate?.day];
  setWeekendRest(settings, true);
  // Switching the rest on gave [1, 2], so taking away 2 leaves [1]. No start date is stored for
  // types 1 and 2.
  setWeekendRestType(settings, 2, false, wednesday);
  expect(state()).toEqual([[1], undefined]);
  setWeekendRestType(settings, 3, true, wednesday);
  expect(state()).toEqual([[3], 6]);
  setWeekendRestType(settings, 3, false, wednesday);
  expect(state()).toEqual([[1, 2], 6]);
  // The switch comes a week later, yet the start stays on the 6th, because a stored start wins
  // over today.
  setWeekendRestType(settings, 3, true, wednesday.addDays(7));
  expect(state()).toEqual([[3], 6]);
});
