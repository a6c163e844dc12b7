/*
 * Drives the state of the grid without drawing it, on a device whose clock starts at ten on a
 * Wednesday and is advanced by the tests. openGrid attaches a TimeGridState, lays it out in a box,
 * and hands back the control and the selection through which the page would steer it. Its days are
 * counted from that Wednesday, so the Monday of the same week is -2. A scroll by hand is a call of
 * scrolled followed by rested.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { TimeGridState } from './time_grid.ts';
import { TimeGridControl } from './time_grid_control.ts';
import { WeekDaysState } from './week_days.ts';

const wednesday = DateTime.wall(2027, 3, 3);
const box = { width: 732, height: 700 };

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: wednesday.with({ hour: 10 }) });
  services = (await startServices(device)).provide(textMeasureKey, new PlainTextMeasure());
});
afterEach(() => device.dispose());

function openGrid(dayCount: number) {
  const selection = new DaySelection(wednesday);
  const control = new TimeGridControl(wednesday, dayCount);
  const grid = new TimeGridState({ services, control, selection, embedded: false });
  // While the columns have no width, the first move stays with the control. Laying the grid out
  // gives them one, and only then does it go to Wednesday.
  grid.attach(() => {});
  grid.layOut(box);
  return {
    ...{ grid, control, selection },
    /** The day at the left edge and the chosen one. */
    get days() {
      return [grid.strip.destination - wednesday.epochDay, selection.day?.daysSince(wednesday)];
    },
    /** The user moves the days by hand. */
    scrollBy(days: number, whileMoving = () => {}) {
      // The height stays the same, so the hours do not move. What whileMoving does falls between
      // scrolling and resting, while the user still counts as scrolling.
      grid.scrolled(grid.strip.offset + days * grid.strip.columnWidth, grid.rows.top * grid.hourHeight);
      whileMoving();
      grid.rested();
    },
  };
}

test('a week begins with its first day, near the present hour; three days begin with the chosen one', () => {
  const { grid, days } = openGrid(7);
  // The hour before ten is to be seen, and a few pixels above its line for its name, so the top is
  // a little less than 9 and is rounded up.
  expect([days, Math.ceil(grid.rows.top)]).toEqual([[-2, 0], 9]);
  expect(openGrid(3).days).toEqual([0, 0]);
});

test('what is saved at an hour out of sight is not seen, and the way to its day leads to it', () => {
  const { grid, control } = openGrid(7);
  grid.layOut({ ...box, coveredHeight: 120 });
  const seen = () => [0, 8, 10, 18, 22].map(hour => control.showsDay(wednesday.with({ hour })));
  expect(seen()).toEqual([true, false, true, false, false]);
  control.showDate(wednesday.with({ hour: 22 }));
  // Leading to 22 asks for a top just under 21, but the last hours cannot stand that high. The top
  // counts as 24 less the hours that have room, which brings 18 into sight too. The day was in
  // sight already, so the week stays.
  expect([seen(), grid.strip.destination]).toEqual([
    [true, false, false, true, true],
    wednesday.epochDay - 2,
  ]);
});

test('a week in which the user begins to count has the number that it has in the month', () => {
  services.get(appSettingsKey).change({
    ...{ showWeeks: true, customWeekStartDate: wednesday, customWeekEndDate: wednesday.addDays(70) },
  });
  // The count begins on Wednesday, but the place of the grid is the Monday before. The number is
  // therefore asked for all seven days, not for the first alone.
  expect(openGrid(7).grid.weekNumber).toBe('1');
});

test('beside the days in sight, only today does not step back', () => {
  const chosen = wednesday.addDays(2).epochDay;
  const input = { services, first: wednesday.epochDay - 2, chosen };
  const dimmed = (markedCount: number) =>
    new WeekDaysState({ ...input, markedCount }).cells.map(({ isDimmed }) => isDimmed);
  // The two marked days are Friday, which is chosen, and Saturday. Wednesday is today, so the
  // other four are dimmed; with nothing marked, none is.
  expect(dimmed(2)).toEqual([true, true, false, true, false, false, true]);
  expect(dimmed(0)).not.toContain(true);
});

test('only who moves on by hand chooses another day', () => {
  const week = openGrid(7);
  week.grid.layOut({ ...box, width: 400 });
  week.grid.layOut(box);
  // At -1.7 the nearest day is still -2, where the grid last rested, so nothing is chosen. At 0.3
  // it is Wednesday, which is chosen already; at 1.3 it is day 1, and the choice follows.
  week.scrollBy(0.3);
  expect(week.days).toEqual([expect.closeTo(-1.7), 0]);
  week.scrollBy(2);
  expect(week.days).toEqual([expect.closeTo(0.3), 0]);
  week.scrollBy(1);
  expect(week.days).toEqual([expect.closeTo(1.3), 1]);

  // Paging keeps the weekday of the chosen day.
  week.control.showDate(wednesday);
  // showDate moves the grid but leaves the selection where it was, at 1.
  week.selection.day = wednesday;
  week.control.showNext();
  expect(week.days).toEqual([5, 7]);
});

test('a day that is pressed while the days still move stays chosen as long as it is in sight', () => {
  const week = openGrid(7);
  const press = week.grid.pressDay(() => {});
  const cell = { getBoundingClientRect: () => ({ left: 0, top: 0, right: 0, bottom: 0 }) };
  week.scrollBy(2, () => press?.(wednesday.addDays(3), cell));
  expect(week.days).toEqual([0, 3]);
  week.scrollBy(4);
  expect(week.days).toEqual([4, 4]);
  // The grid comes to rest at 11, where day 5 is out of sight, so the press no longer counts and
  // the first day is chosen.
  week.scrollBy(7, () => press?.(wednesday.addDays(5), cell));
  expect(week.days).toEqual([11, 11]);
});

test('an item that is held at an edge takes the chosen day along when it is let go', () => {
  const week = openGrid(7);
  const { isBusy } = week.grid.hands;
  isBusy.value = true;
  // While the hands are busy, rested returns early and still counts the user as scrolling. Letting
  // go calls it again, and the choice follows then.
  week.scrollBy(8);
  expect(week.days).toEqual([6, 0]);
  isBusy.value = false;
  expect(week.days).toEqual([6, 6]);
});

// Each row has the number of days, the setting, and the day to which the grid glides after a
// scroll by 1.4. Three days start at 0 and go to 1; a week starts at -2, stands at -0.6 and goes
// to -1.
test.each([
  // A single day is turned by the browser.
  [1, false, null],
  [3, false, 1],
  [7, false, null],
  [7, true, -1],
])('%i days come to rest on a whole one (自动吸附: %s): %s', (dayCount, autoScrollSnap, target) => {
  services.get(appSettingsKey).change({ autoScrollSnap });
  const { grid, scrollBy } = openGrid(dayCount);
  scrollBy(1.4);
  expect(grid.strip.glideTarget).toBe(null);
  device.clock.advance(100);
  expect(grid.strip.glideTarget).toBe(target && wednesday.epochDay + target);
});

test('around a fold a week leaves it free, and weeks are turned like pages', () => {
  const week = openGrid(7);
  const { grid, control } = week;
  week.scrollBy(4);
  expect(week.days).toEqual([2, 2]);
  grid.layOut({ width: 1050, height: 700, hinge: { isSideBySide: true, firstSize: 476, gap: 34 } });
  expect(week.days).toEqual([-2, 2]);
  const monday = wednesday.epochDay - 2;
  const places = [0, 2, 3, 6, 7].map(day => grid.columnOf(monday + day));
  const [first = places[0]] = places;
  const left = (first?.left ?? 0) - 32;
  // Beside an axis of 32, three days share the 444 pixels up to the fold at 476, and four share
  // the 540 from 510 to 1050: 148 and 135 each.
  expect(places.map(place => [place.left - left, place.width])).toEqual([
    [32, 148],
    [328, 148],
    [510, 135],
    [915, 135],
    [1050, 148],
  ]);
  // The last point lies under the fold.
  const days = [40, 470, 520, 1040, 490].map(x => grid.dayAt(left + x) - monday);
  expect(days).toEqual([0, 2, 3, 6, 2]);

  const turnBy = (days: number) => {
    week.scrollBy(days);
    device.clock.advance(100);
    grid.strip.endGlide();
  };
  // Moving by 0.4 days is about 0.06 of a week, less than the 0.08 that goes unnoticed, so the
  // week glides back. Moving by 1.5 is about 0.21 and turns a whole page, from -2 to 5.
  turnBy(0.4);
  expect(week.days).toEqual([-2, 2]);
  turnBy(1.5);
  expect(week.days).toEqual([5, 5]);
  control.showPrevious();
  expect(week.days).toEqual([-2, -2]);
});

test('hours for which a high window has no room are shown again in a lower one', () => {
  const { rows, hourHeight } = openGrid(7).grid;
  rows.jumpTo(18);
  rows.jumped(12 * hourHeight);
  rows.scrolled(12 * hourHeight);
  expect(rows.top).toBe(18);
  // Until here the hour asked for, 18, outlasts a scroll position of 12. Zooming goes on from the
  // 12 that is really at the top.
  rows.zoomTo(2 * hourHeight, 0);
  expect(rows.top).toBe(12);
  rows.scrolled(9 * 2 * hourHeight);
  expect(rows.top).toBe(9);
});

test('the hour under the fingers stays there, and all grids take its height', () => {
  const { grid } = openGrid(7);
  const y = grid.headHeight + 180;
  const hourThere = () => grid.rows.top + 180 / grid.hourHeight;
  const before = hourThere();
  const hours = grid.zoomedAt(y);
  hours.zoomTo(hours.limit(90), y);
  expect(hourThere()).toBeCloseTo(before);
  expect(openGrid(3).grid.hourHeight).toBe(90);

  const allDay = grid.zoomedAt(grid.headHeight - 10);
  allDay.zoomTo(500, 0);
  // 500 is cut to the most that the room above the hours may have, and saved in the settings. The
  // height of the hours stays as it is.
  expect([grid.allDayHeight, services.get(appSettingsKey).weekViewAllDayAreaHeight]).toEqual([180, 180]);
  expect(grid.hourHeight).toBe(90);
});
