/*
 * Tests the state of the week grid without rendering it. `openGrid` stands in for the page: it
 * lays the grid out, records what it reports, and hands a reported week back as a new prop.
 * Scrolling is given in days, which the helper turns into pixels. Time passes only as far as the
 * clock of the test device is advanced.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { Timetable } from '../data/timetable.ts';
import { CourseWeekGridState } from './course_week_grid.ts';

const sizes = { axisWidth: 58, headHeight: 52, rowHeight: 74 };
const box = { width: 390, height: 700 };

let device: TestDevice;
beforeEach(async () => {
  // A Thursday in the fourth week of the term; the test about today relies on it.
  device = await createTestDevice({ now: DateTime.wall(2026, 9, 24, 10) });
});
afterEach(() => device.dispose());

interface Options {
  /** The first day of the week; 7 is Sunday. */
  readonly weekStart?: number;
  readonly showWeekends?: boolean;
  readonly columnCount?: number;
}

/** A term from Tuesday, September 1st. The page does what the grid tells it. */
function openGrid({ weekStart = 1, showWeekends = true, columnCount = 3 }: Options = {}) {
  const services = new Services().provide(deviceKey, device).provide(textMeasureKey, new PlainTextMeasure());
  const term = new Timetable({
    ...{ uuid: 'term', termStart: DateTime.wall(2026, 9, 1), totalWeeks: 18, weekStart, timezone: '' },
  });
  const told: string[] = [];
  const zooms: number[] = [];
  const change = (changes: Partial<CourseWeekGridState['props']>) => {
    // The grid compares its new props with the old ones, so these are kept until the new ones are
    // in place.
    const previous = grid.props;
    grid.props = { ...previous, ...changes };
    grid.propsChanged(previous);
  };
  const grid: CourseWeekGridState = new CourseWeekGridState({
    ...{ services, term, showWeekends, columnCount, sizes, zoom: 1, week: term.firstWeekStart },
    onVisibleWeekChanged(week) {
      told.push(dayName(week));
      // As in a real page, the told week comes back as a prop. The grid must recognize it as its
      // own and not scroll because of it.
      change({ week });
    },
    onZoomCommitted: zoom => zooms.push(zoom),
  });
  const detach = grid.attach(() => {});
  grid.layOut(box);
  return {
    ...{ grid, term, told, zooms, change, detach },
    showWeek: (number: number) => change({ week: term.firstWeekStart.addDays(7 * (number - 1)) }),
    scrollTo: (day: number) => grid.scrolled(day * grid.strip.columnWidth, 0),
    /** The first day in sight, also while the grid is still on its way there. */
    get firstDay() {
      // The destination is rounded to a whole column, so 13.8 means day 14. Beyond the last day
      // the result is undefined.
      const day = grid.days[Math.round(grid.strip.destination)];
      return day && dayName(day);
    },
  };
}

function dayName({ month, day }: DateTime): string {
  return `${month}/${day}`;
}

test.each([
  [{}, '8/31', '9/7', '9/14'],
  [{ weekStart: 7 }, '8/30', '9/6', '9/13'],
  [{ showWeekends: false }, '8/31', '9/7', '9/14'],
  // Monday to Friday of the same week, not of the one before.
  [{ weekStart: 7, showWeekends: false }, '8/31', '9/7', '9/13'],
])('the days are those of the week that is shown: %o', (options, first, second, thirdWeek) => {
  const page = openGrid(options);
  expect(page.firstDay).toBe(first);
  page.showWeek(2);
  expect(page.firstDay).toBe(second);
  // Ends the movement at once. The page asked for this week itself, so nothing is told.
  page.grid.strip.endGlide();
  expect(page.told).toEqual([]);
  page.scrollTo(2 * page.grid.daysPerWeek);
  // The week is told by its own first day, even if that has no column: with weeks from Sunday and
  // no weekends, 9/13 is told while Monday, 9/14, comes first in sight.
  expect(page.told).toEqual([thirdWeek]);
});

test('the title follows the scrolling and never scrolls back', () => {
  const page = openGrid();
  // 6.4 still rounds to the last day of the first week, 6.6 to 9/7. Day 9 lies in the same week
  // and tells nothing, and 13.8 rounds to 9/14.
  for (const day of [3, 6.4, 6.6, 9, 13.8]) page.scrollTo(day);
  expect(page.told).toEqual(['9/7', '9/14']);
  expect([page.grid.strip.place, page.grid.strip.glideTarget]).toEqual([expect.closeTo(13.8), null]);

  // In another width the same days stay in sight, also when it is a whole week that fits now.
  page.grid.layOut({ ...box, width: 300 });
  expect(page.grid.strip.place).toBeCloseTo(13.8);
  page.change({ columnCount: 7 });
  expect(page.firstDay).toBe('9/14');
  page.change({ showWeekends: false, columnCount: 5 });
  expect(page.firstDay).toBe('9/14');
  expect(page.told).toHaveLength(2);
});

test('a finger that stops the days on their way to a week takes the title back to what is in sight', () => {
  const page = openGrid();
  page.showWeek(2);
  page.scrollTo(2);
  expect(page.told).toEqual([]);
  // On its way from day 0 to day 7 the grid is stopped at day 2, September 2nd. Only once it has
  // come to rest does it tell the week of 8/31.
  page.grid.strip.interruptGlide();
  page.grid.rested();
  expect(page.told).toEqual(['8/31']);
});

test('where a week does not fit, today is in sight', () => {
  const page = openGrid();
  page.showWeek(4);
  // The week begins on 9/21, and three columns from there would end on 9/23, a day short of today.
  // The fifth week does not contain today and starts with its Monday.
  expect(page.firstDay).toBe('9/24');
  page.showWeek(5);
  expect(page.firstDay).toBe('9/28');
});

test('a mouse turns one week at a time, as long as there is one', () => {
  const page = openGrid({ columnCount: 7 });
  // A negative distance leads to the later week. Three turns give just two reports, as there is no
  // week before that of 8/31.
  page.grid.turnFrom(0, -300);
  expect([page.firstDay, page.told]).toEqual(['9/7', ['9/7']]);
  page.grid.turnFrom(1, 20);
  page.grid.turnFrom(0, 300);
  expect([page.firstDay, page.told]).toEqual(['8/31', ['9/7', '8/31']]);
});

test('the period under the fingers stays there, and its height is stored once they have let go', () => {
  const { grid, zooms, detach } = openGrid();
  // 148 is twice the row height of 74, so the fingers lie where the third period begins. That
  // point has to remain at 2 rows whatever the height.
  const y = grid.headHeight + 148;
  const rows = grid.zoomedAt();
  for (const height of [90, 120, 1000]) rows.zoomTo(rows.limit(height), y);
  expect(grid.rows.top + 148 / grid.rows.height.value).toBeCloseTo(2);
  // The height is reported after 220 milliseconds without a change, as a factor of the usual row
  // height. The limit for 1000 is 2.8 × 74 = 207.2.
  device.clock.advance(219);
  expect(zooms).toEqual([]);
  device.clock.advance(1);
  expect(zooms).toEqual([expect.closeTo(2.8)]);

  // Somebody who leaves at once finds this height the next time, too.
  rows.zoomTo(rows.limit(1), y);
  // Detaching does not wait for the clock but reports the pending height, here the lower limit of
  // 0.55 × 74 = 40.7.
  detach();
  expect(zooms.at(-1)).toBeCloseTo(0.55);
});
