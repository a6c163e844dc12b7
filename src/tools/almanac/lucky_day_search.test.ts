/*
 * Tests the search for lucky days on a device whose clock is set by hand: its range, its filter,
 * the shared text and the search in pieces.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type LuckyDaySearchProps, LuckyDaySearchState } from './lucky_day_search.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // The expected dates and distances below all count from this day, 30 December 2026.
  device = await createTestDevice({ now: DateTime.wall(2026, 12, 30, 10) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

function open(props: Partial<LuckyDaySearchProps> = {}) {
  const search = new LuckyDaySearchState({ services, activity: '嫁娶', description: '', ...props });
  // The search runs from `start`, not from the constructor, so the state is attached before
  // results are read.
  search.attach(() => {});
  return search;
}

const days = (search: LuckyDaySearchState) => search.shownDays.map(day => day.formatDateKey());

test('it begins today and goes on for three months; what is found can be shared', async () => {
  const search = open();
  // 92 days after 30 December is 1 April.
  expect([search.firstDay, search.lastDay].map(String)).toEqual(
    [DateTime.wall(2026, 12, 30), DateTime.wall(2027, 4, 1)].map(String),
  );
  search.setLastDay(DateTime.wall(2027, 2, 10));
  expect(search.shownDays).toHaveLength(9);
  // Sharing uses the shown days, so the filter also shortens the copied text, from nine days to
  // two Saturdays.
  search.toggleWeekend();
  await search.share();
  expect(await device.clipboard.read()).toMatchObject({
    text: '宜嫁娶的日子：\n\n2027.01.30 周六  腊月廿三  31天后\n2027.02.06 周六  正月初一  38天后\n',
  });
});

test('a day on which a solar term begins counts as the day before it does', () => {
  const search = open({ startDate: DateTime.wall(2027, 6, 1) });
  search.setLastDay(DateTime.wall(2027, 6, 12));
  expect(days(search)).toEqual(['2027-06-05', '2027-06-12']);
});

test('a range never ends before it begins, nor after the calendar', () => {
  const search = open();
  const { lastDay } = search;
  search.setLastDay(search.firstDay.addDays(-1));
  // The same object is expected, as a refused day leaves the field untouched.
  expect(search.lastDay).toBe(lastDay);
  // The new start lies after the old end, so the end moves to 92 days later, 2 April in a leap
  // year.
  search.setFirstDay(DateTime.wall(2028, 1, 1));
  expect(search.lastDay.formatDateKey()).toBe('2028-04-02');
  // Here 92 days would reach into 2101, so the end stops at the last day of the calendar.
  search.setFirstDay(DateTime.wall(2100, 11, 1));
  expect(search.lastDay.formatDateKey()).toBe('2100-12-31');
});

test('a century is searched piece by piece, and a new range ends that', () => {
  const search = open();
  search.setLastDay(DateTime.wall(2100, 12, 31));
  // The first thousand days are searched at once, but no results are shown until the last piece is
  // done.
  expect([search.isSearching, search.shownDays.length]).toEqual([true, 0]);
  search.setLastDay(DateTime.wall(2027, 2, 10));
  // Gives leftover pieces of the cancelled search time to run; they must not replace the nine
  // days.
  device.clock.advance(1_000);
  expect([search.isSearching, search.shownDays.length]).toEqual([false, 9]);

  // About 5,100 days, so six pieces follow one another as the clock advances.
  search.setLastDay(DateTime.wall(2040, 12, 31));
  device.clock.advance(1_000);
  expect(search.isSearching).toBe(false);
  expect(search.shownDays.length).toBeGreaterThan(1_000);
});
