/*
 * Tests the ticket calendar's texts, its choice of days and the marks in the months, on a device
 * whose clock stands at 31 January 2027. Each test starts its own services and state, so settings
 * changed in one do not reach the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayMarkSourcesKey } from '../../month_grid/cell/day_marks.ts';
import { TicketCalendarState } from './ticket_calendar.ts';

let device: TestDevice;
let services: Services;
let tickets: TicketCalendarState;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 31, 10) });
  services = await startServices(device);
  tickets = new TicketCalendarState({ services });
  // The tests read the state directly, so the listener has nothing to do.
  tickets.attach(() => {});
});
afterEach(() => device.dispose());

// With 15 days of presale the day of sale counts as the first, so travel is 14 days later: 17
// September leads to 1 October. Near the Spring Festival the label is lunar, and the first lunar
// month is left out of it: 初五, but 腊月廿八.
test.each([
  [9, 17, '2027年9月17日开售，2027年10月1日出发，国庆', '10月1日'],
  [9, 18, '2027年9月18日开售，2027年10月2日出发', '10月2日'],
  [12, 18, '2027年12月18日开售，2028年1月1日出发，元旦节', '1月1日'],
  [1, 21, '2027年1月21日开售，2027年2月4日出发，农历腊月廿八', '腊月廿八'],
  [1, 27, '2027年1月27日开售，2027年2月10日出发，农历正月初五', '初五'],
  [1, 31, '2027年1月31日开售，2027年2月14日出发，农历正月初九，今天', '初九'],
])('%i月%i日: %s', (month, day, name, label) => {
  const date = DateTime.wall(2027, month, day);
  expect([tickets.nameOf(date), tickets.saleOn(date)?.travelLabel]).toEqual([name, label]);
});

test('shorter months keep the chosen day in mind', () => {
  // Starts on 31 January. February can only offer the 28th, yet March returns to the 31st, not the
  // 28th.
  const days = [1, 1].map(step => {
    tickets.showMonth(tickets.monthIndex + step);
    return tickets.selectedDay.formatDateKey();
  });
  expect(days).toEqual(['2027-02-28', '2027-03-31']);
});

test('months show days of sale as the user has set it', () => {
  const settings = services.get(appSettingsKey);
  const marks = services.get(dayMarkSourcesKey);
  const labelOn = (day: number) => marks.marksOf(DateTime.wall(2027, 9, day)).ticketSale?.label;
  const labels = () => [labelOn(12), labelOn(17), labelOn(30)];
  // The marks are off until the user turns them on.
  expect(labels()).toEqual([undefined, undefined, undefined]);
  // With 20 days, travel is 19 days after the sale: the 12th leads to 1 October and the 17th to 6
  // October. The 30th leads to 19 October, outside the holiday, and stays empty.
  settings.change({ trainTicketCalendarEnabled: true, trainTicketPresaleDays: 20 });
  expect(labels()).toEqual(['国庆', '10.6', undefined]);
  // With 15 days and all days allowed, the same three lead to 26 September, 1 October and 14
  // October.
  settings.change({ trainTicketOnlyHoliday: false, trainTicketPresaleDays: 15 });
  expect(labels()).toEqual(['9.26', '国庆', '10.14']);
});
