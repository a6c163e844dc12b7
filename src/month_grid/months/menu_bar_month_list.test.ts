/*
 * Drives the list state without a page, using a clock moved by hand and scroll offsets counted in
 * rows. The tests cover shared weeks, the choice of the month in sight, and the timing of the
 * numbers.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';
import { MenuBarMonthListState } from './menu_bar_month_list.ts';
import { MonthController } from './month_controller.ts';

const october = DateTime.wall(2025, 10);
const rowHeight = 80;

/**
 * The list must be laid out before its place is read, since the opening move waits for a row
 * height. Six rows of 80 fill the view.
 */
function openList(continuousWeeks = true) {
  const clock = new ManualClock(0);
  const months = new MonthController(october);
  const list = new MenuBarMonthListState({ months, continuousWeeks, weekStart: 1, clock });
  list.attach(() => {});
  list.layOut({ width: 360, height: 6 * rowHeight, coveredHeight: 0 });
  const start = list.scroller.place;
  return {
    ...{ clock, list, months },
    scrollTo: (rows: number) => list.scrolled((start + rows) * rowHeight),
    get month() {
      return months.month.value.formatDateKey().slice(0, 7);
    },
  };
}

test('a week that two months share stands once, but for the very last one', () => {
  // October has 2 + 31 = 33 cells, so 4 full weeks; November has 5 + 30 = 35, so 5. December 2100
  // has no later month to take its last week and keeps all 5.
  const { list } = openList();
  // October 2025 ends on a Friday, November on a Sunday.
  const weeks = ['2025-10', '2025-11', '2100-12'].map(month => {
    const [year = 0, number] = month.split('-').map(Number);
    return list.weekCountOf(monthIndexSince1900(DateTime.wall(year, number)));
  });
  expect(weeks).toEqual([4, 5, 5]);
});

// Months of their own fill six rows each. Three rows on, October counts 18.6 against November's
// 15; at 3.3 it is 16.5 against 17.1, so the month changes a little past the middle.
test.each([
  [true, 1, '2025-10'],
  [true, 3, '2025-11'],
  [true, -99_999, '1900-01'],
  [true, 99_999, '2100-12'],
  [false, 3, '2025-10'],
  [false, 3.3, '2025-11'],
])('tells the month of which most days are in sight: %s, %s rows on', (continuousWeeks, rows, month) => {
  const opened = openList(continuousWeeks);
  opened.scrollTo(rows);
  expect(opened.month).toBe(month);
});

// Rest has two steps: the emphasis comes after 160 ms and the numbers go 690 ms later, 850 in all.
// The jump at the end needs no rest.
test('shows the numbers of the months while it moves, and makes one stand out when it rests', () => {
  const { clock, list, months, scrollTo } = openList();
  const seen = () => [list.areNumbersShown, list.emphasisedMonth?.month];
  expect(seen()).toEqual([false, 10]);
  scrollTo(4);
  list.rested();
  clock.advance(159);
  expect(seen()).toEqual([true, undefined]);
  clock.advance(1);
  expect(seen()).toEqual([true, 11]);
  clock.advance(690);
  expect(seen()).toEqual([false, 11]);

  months.showNext();
  scrollTo(5);
  list.rested();
  // This may be too short a way to scroll once more.
  list.scroller.endGlide();
  clock.advance(850);
  expect(seen()).toEqual([false, 12]);

  months.showDate(firstOfMonthSince1900(0));
  expect(seen()).toEqual([false, 1]);
});
