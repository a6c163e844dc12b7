/*
 * Tests the state of the year list without drawing it. openYears builds the state on a test
 * device, attaches it and gives it a size; the tests then scroll, page or open months and read the
 * place and the chosen day. Places are in years since 2000, so 27.5 is the middle of 2027.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { YearViewState } from './year_view.ts';

/** A phone, where a year is 1264 pixels high. */
const phone = { width: 390, height: 632, coveredHeight: 0 };
/** A larger window, where a year is 736 pixels high. */
const pane = { width: 1000, height: 736, coveredHeight: 0 };

async function openYears(date: DateTime, box = phone) {
  const device = await createTestDevice();
  const { clock } = device;
  const settings = new AppSettings(device.preferences, clock);
  const control = new MonthController(date);
  const selection = new DaySelection(date);
  const views: string[] = [];
  const selectView = (view: string) => void views.push(view);
  // Compared by identity: a copy of phone with another height would count as a large window.
  const isCompact = box === phone;
  const view = new YearViewState({ months: control, selection, selectView, isCompact, settings, clock });
  view.attach(() => {});
  // The list needs a size before places mean anything, since layOut ignores a box without height.
  view.layOut(box);
  return {
    ...{ clock, settings, control, selection, view, views },
    /** The place where the list stands or to which it moves, in years since 2000. */
    get place() {
      // Row 0 is 1900, so row 100 is 2000.
      return view.scroller.destination - 100;
    },
    get day() {
      return selection.day?.formatDateKey();
    },
    scrollTo(place: number) {
      // Ends a glide under way first, so that it does not compete with the place set here.
      view.scroller.interruptGlide();
      view.scrolled((100 + place) * view.layout.yearHeight);
      view.rested();
    },
    [Symbol.asyncDispose]: () => device.dispose(),
  };
}

// March is in the second row of two columns, at 40 + 204 pixels. December would be at 1060, but
// only 1264 - 632 = 632 pixels can be hidden, which is half a year. The date in 2105 stays chosen
// although the list ends at 2100.
test.each([
  ['with its month at the top', DateTime.wall(2027, 3, 9), phone, 27 + (40 + 204) / 1264],
  ['with little of the next year', DateTime.wall(2027, 12, 31), phone, 27.5],
  ['with its whole year where there is room', DateTime.wall(2027, 9, 9), pane, 27],
  ['as 2100 when it lies after', DateTime.wall(2105, 1, 1), pane, 100],
])('shows a date %s', async (_, date, box, place) => {
  await using opened = await openYears(date, box);
  expect(opened.place).toBeCloseTo(place);
  expect(opened.day).toBe(date.formatDateKey());
});

test('takes the chosen day along, into the year that fills most of the view', async () => {
  await using opened = await openYears(DateTime.wall(2028, 2, 29));
  // The phone shows half a year. At 28.7 that is 0.3 of 2028 and 0.2 of 2029, so the day stays; at
  // 28.8 it is the reverse. Places beyond the list end at its first or last year, and neither 1900
  // nor 2100 has a 29 February.
  const days = [28.7, 28.8, 1000, -1000].map(place => {
    opened.scrollTo(place);
    return opened.day;
  });
  expect(days).toEqual(['2028-02-29', '2029-02-28', '2100-02-28', '1900-02-28']);
});

test('pages by whole years, goes to a date, and keeps its place in another size', async () => {
  await using opened = await openYears(DateTime.wall(2027, 3, 9));
  const { control, view } = opened;
  // The part of the year above the view, which paging must leave as it is.
  const inYear = opened.place - 27;
  control.showNext();
  control.showNext();
  control.showPrevious();
  expect([opened.place, opened.day]).toEqual([expect.closeTo(28 + inYear), '2028-03-09']);

  opened.scrollTo(30.25);
  // The width is the same, so a year keeps its height and only the view becomes lower.
  view.layOut({ ...phone, height: 500 });
  expect(opened.place).toBeCloseTo(30.25);
  control.showDate(DateTime.wall(2050, 1, 1));
  expect([Math.floor(opened.place), control.month.value.year]).toEqual([50, 2050]);
});

// In the pane 27.5 is equally far from both years and goes back. On the phone 27.3 shows 2027
// alone and stays; 27.6 is nearer to 27.5, where 2027 ends, than to 28.
test.each([
  ['the nearest year', pane, '27.4 27, 27.5 27, 27.51 28'],
  ['the end of a year or the beginning of the next one', phone, '27.3 27.3, 27.6 27.5, 27.9 28'],
])('comes to rest on %s, if the user wants that', async (_, box, moves) => {
  await using opened = await openYears(DateTime.wall(2027, 1, 1), box);
  opened.scrollTo(27.6);
  // With the setting still off, even a long wait moves nothing.
  opened.clock.advance(1000);
  expect(opened.place).toBeCloseTo(27.6);

  opened.settings.change({ autoScrollSnap: true });
  for (const move of moves.split(', ')) {
    const [from = 0, to = 0] = move.split(' ').map(Number);
    opened.scrollTo(from);
    // The list waits 500 milliseconds at rest before it moves: one less and it still stands.
    opened.clock.advance(499);
    expect(opened.place).toBeCloseTo(from);
    opened.clock.advance(1);
    expect(opened.place).toBeCloseTo(to);
  }
});

test('opens a month at its first day, or at the day that is chosen in it', async () => {
  await using opened = await openYears(DateTime.wall(2027, 3, 9));
  opened.view.openMonth(DateTime.wall(2027, 3));
  expect(opened.day).toBe('2027-03-09');
  opened.view.openMonth(DateTime.wall(2030, 3));
  expect([opened.day, opened.views]).toEqual(['2030-03-01', ['month', 'month']]);

  // The list is still on its way to a place where another year has more of the view.
  opened.scrollTo(27.8);
  // 2028 fills most of the view here, yet the opened day must survive until the month view takes
  // over.
  expect(opened.day).toBe('2030-03-01');
});
