/*
 * Checks the state behind the almanac page without drawing it: the chosen day, the height of the
 * month, the pinned week and the arranging of cards. Each test gets its own device with a clock
 * moved by hand, started services and a page that is already attached and measured. Calling hide
 * detaches the page, and attaching it again stands for the user coming back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthIndexSince1900 } from '../../month_grid/month_geometry.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CalendarPageState } from '../page/calendar_page.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { AlmanacHomePageState } from './almanac_home_page.ts';
import { arrangedCardsKey } from './arranged_cards.ts';

const minute = 60_000;
const hour = 60 * minute;
let device: TestDevice;
let services: Services;
let page: AlmanacHomePageState;
let hide: () => void;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Two minutes before midnight, so that advancing by three minutes reaches 00:01 on 15 January.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 14, 23, 58) });
  services = await startServices(device);
  page = new AlmanacHomePageState({ services });
  hide = page.attach(() => {});
  page.measured(390, 776);
});
afterEach(() => device.dispose());

const chosen = () => page.focusedDate.formatDateKey();

test('the calendar shows the day that was chosen here, and the other way round', () => {
  hide();
  const shown: string[] = [];
  const createControl = () => ({
    showPrevious() {},
    showNext() {},
    showDate: (date: DateTime) => shown.push(date.formatDateKey()),
  });
  // Both pages work on one shared selection, so a day set through the calendar must reach the
  // almanac page with no call between them.
  const calendar = new CalendarPageState({ services, views: [{ id: 'month', createControl }] });
  const leave = calendar.attach(() => {});
  calendar.selection.day = DateTime.wall(2027, 3, 17);
  leave();
  expect(chosen()).toBe('2027-03-17');

  page.setFocusedDate(DateTime.wall(2027, 5));
  calendar.attach(() => {});
  // The list holds a single day: the control was not sent anywhere by the first attach or by the
  // choice of 17 March.
  expect([calendar.date.formatDateKey(), shown]).toEqual(['2027-05-01', ['2027-05-01']]);
});

test('what is saved on another day is in sight where the month has room for items', () => {
  // The chosen day is 14 January, so near shares its month and far does not. An unpulled month
  // shows the items of the chosen day alone.
  const [near, far] = [DateTime.wall(2027, 1, 20), DateTime.wall(2027, 2, 1)];
  const seen = () => [near, far].map(day => services.get(calendarPagesKey).showsDay(day));
  expect(seen()).toEqual([false, false]);
  page.pullTo(page.maxExtension);
  expect(seen()).toEqual([true, false]);
});

test('another month keeps the day where it has one, and the calendar ends in 2100', () => {
  page.setFocusedDate(DateTime.wall(2027, 1, 31));
  page.showMonth(page.monthIndex + 1);
  expect(chosen()).toBe('2027-02-28');
  page.showMonth(monthIndexSince1900({ year: 2100, month: 12 }));
  // The month change kept day 28, so ten more days would end in January 2101 and are cut back to
  // the last day.
  page.stepDays(10);
  expect(chosen()).toBe('2100-12-31');
  expect(page.weekIndex).toBe(page.weekCount - 1);
  // This goes round setFocusedDate and its limit, so here the getter has to bring the day back
  // into range.
  page.selection.day = DateTime.wall(2101, 1, 27);
  expect(chosen()).toBe('2100-12-31');
});

test('a week begins on the weekday of the user', () => {
  page.setFocusedDate(DateTime.wall(2027, 3, 31));
  page.showWeek(page.weekIndex + 1);
  expect(chosen()).toBe('2027-04-05');
  // 5 April is a Monday. With weeks from Sunday it lies in the week of 4 April, so the next one
  // begins on the 11th.
  services.get(appSettingsKey).change({ weekStart: 7 });
  page.showWeek(page.weekIndex + 1);
  expect(chosen()).toBe('2027-04-11');
});

test('the chosen day stays while somebody looks at it, also at midnight, and is today after a night', () => {
  expect(page.isToday).toBe(true);
  device.clock.advance(3 * minute);
  expect([chosen(), page.isToday]).toEqual(['2027-01-14', false]);
  // New items belong to the day that has begun, all the same.
  const dayOfNew = () => page.selection.newItemDay(device.clock.today).day;
  // The page still shows the 14th, yet new items go to the 15th. Once another day is picked, as
  // below, they follow that choice.
  expect(dayOfNew()).toBe(15);
  page.stepDays(7);
  expect(dayOfNew()).toBe(21);
  device.clock.advance(3 * hour);
  expect(chosen()).toBe('2027-01-21');
  // A night with the window open and the machine on.
  device.clock.advance(6 * hour);
  // It is 09:01 by now, nine hours after the last choice; three hours were not enough to drop it.
  expect(chosen()).toBe('2027-01-15');
  page.stepDays(7);
  // A night in which the machine sleeps.
  device.clock.instant += 24 * hour;
  // The jump above moves the clock at one stroke. These ten seconds give the page time to notice
  // it.
  device.clock.advance(10_000);
  expect(chosen()).toBe('2027-01-16');
});

test.each([
  ['a short look at another page', 20, '2027-01-21'],
  ['half an hour elsewhere', 31, '2027-01-15'],
])('the chosen day after %s', (_, minutes, expected) => {
  // It becomes 00:58 on the 15th while the page still shows the 14th, so seven days on is the
  // 21st. The limit for keeping it lies between the 20 and 31 minutes tried here.
  device.clock.advance(hour);
  page.stepDays(7);
  hide();
  device.clock.advance(minutes * minute);
  page.attach(() => {});
  expect(chosen()).toBe(expected);
});

test('who leaves the calendar on today finds it on today after midnight', () => {
  hide();
  device.clock.advance(3 * minute);
  expect(chosen()).toBe('2027-01-15');
});

test('a tall month takes the place of the bar, and follows the window', () => {
  const factor = services.get(tabBarFactorsKey).tabBarAlmanacFactor;
  // The month is 336 high at rest and may fill the 776 of the room, which leaves 440 to pull. Half
  // of that gives a factor of 0.5.
  page.pullTo(220);
  expect(factor.value).toBe(0.5);
  page.pullTo(9_000);
  expect([page.monthHeight, factor.value]).toEqual([776, 0]);
  // A month pulled to its full height stays full when the room shrinks, instead of keeping its old
  // extension.
  page.measured(390, 572);
  expect(page.monthHeight).toBe(572);
  // A room lower than the month at rest leaves nothing to pull, so the factor returns to 1 and no
  // division by zero happens.
  page.measured(390, 300);
  expect([page.monthHeight, factor.value]).toEqual([336, 1]);
});

test('only who looks is told that the cards are being arranged', () => {
  const cards = services.get(arrangedCardsKey);
  const { overlayToast } = services.get(toastCenterKey);
  page.setArranging(true);
  expect([page.isArranging, overlayToast.value?.text]).toEqual([true, '已进入小组件编辑模式']);
  // The toast was shown for 1.2 seconds. It has to be gone first, or the null below would prove
  // nothing about the second change.
  device.clock.advance(2_000);
  hide();
  cards.setEditing(false);
  // Arranging ended while the page was not listening. On its return it reads the state directly,
  // which shows no toast.
  page.attach(() => {});
  expect([page.isArranging, overlayToast.value]).toEqual([false, null]);
});

test('the week of the chosen day is pinned where it reaches the top', () => {
  page.setFocusedDate(DateTime.wall(2027, 1, 20));
  const { weekRowOffset } = page.rows;
  // One pixel short of the row is not enough; reaching its offset exactly pins the week, provided
  // the month is not pulled.
  page.scrolled(weekRowOffset - 1);
  expect(page.isWeekPinned).toBe(false);
  page.scrolled(weekRowOffset);
  expect(page.isWeekPinned).toBe(true);
});
