/*
 * Checks the state behind the scrolling months without a browser: a box is handed in as if it had
 * been measured, and scroll offsets as if the list had moved. Each test opens its own device,
 * settings and view, and reads places as months counted from the one it was opened at. Time passes
 * only where a test advances the clock of its device, so waiting for the list to snap takes no
 * real time.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { DaySelection } from '../grid/day_selection.ts';
import { monthIndexSince1900 } from '../month_geometry.ts';
import { MonthController } from './month_controller.ts';
import { MonthViewState } from './month_view.ts';

// This month has six weeks: 48 pixels for its name and 92 for each of them.
const june = DateTime.wall(2025, 6);
const box = { width: 700, height: 600, coveredHeight: 0 };

async function openMonths(date = june) {
  const device = await createTestDevice();
  const { clock } = device;
  const settings = new AppSettings(device.preferences, clock);
  const months = new MonthController(date);
  const selection = new DaySelection(date);
  const view = new MonthViewState({
    months,
    selection,
    options: undefined,
    minMonthHeight: 0,
    snapToMonth: true,
    settings,
    text: new PlainTextMeasure(),
    clock,
  });
  view.attach(() => {});
  // Gives the rows their height of 600 pixels. Before this it is 0, and the scroller takes no
  // offset for a move.
  view.layOut(box);

  const start = monthIndexSince1900(date);
  return {
    ...{ clock, settings, months, selection, view },
    /** Where the list stands or is going, in months from the first one shown. */
    get place() {
      // Reads the destination, not the present place: nothing here plays the glide, so a started
      // one already counts as arrived.
      return view.scroller.destination - start;
    },
    // Plays a scroll by the user that comes to an end. A running glide is stopped first, since its
    // target would otherwise remain the destination whatever offset is reported.
    scrollTo(place: number) {
      view.scroller.interruptGlide();
      view.scrolled((start + place) * view.monthHeight);
      view.rested();
    },
    [Symbol.asyncDispose]: () => device.dispose(),
  };
}

// A week may end at most 0.72 * 600 = 432 pixels down. That of June 12 ends at 48 + 3 * 92 = 324,
// so June stays at the top. That of June 24 ends at 508, and that of June 30 at 600: each then
// gets round(432 / 92) - 1 = 4 weeks above it, which puts the upper edge at 416 - 368 = 48 and at
// 508 - 368 = 140.
test.each([
  ['at the top of its month', DateTime.wall(2025, 6, 12), 0],
  ['without the name of the month when its week would lie low', DateTime.wall(2025, 6, 24), 48 / 600],
  ['without the weeks for which there is no room above it', DateTime.wall(2025, 6, 30), (48 + 92) / 600],
  ['as January 1900 when it lies before', DateTime.wall(1899, 5, 30), 0],
])('shows a date %s', async (_, date, place) => {
  await using opened = await openMonths(date);
  expect(opened.place).toBeCloseTo(place);
});

test('tells which month fills most of the view, of two halves the earlier one', async () => {
  await using opened = await openMonths();
  // At 0.5 both months show half, and a later row wins only if it shows more. The last two places
  // lie beyond the ends of the list and are limited to its last and first month.
  const shown = [0.4, 0.5, 0.6, 1000, -9999].map(place => {
    opened.scrollTo(place);
    return opened.months.month.value.formatDateKey().slice(0, 7);
  });
  expect(shown).toEqual(['2025-06', '2025-06', '2025-07', '2100-12', '1900-01']);
});

test('pages to whole months, on from where it is going, and names that month at once', async () => {
  await using opened = await openMonths();
  const { months, view } = opened;
  // June still fills most of the view here, so the first step aims at 1. The second counts from
  // that target, not from 0.3, and aims at 2.
  opened.scrollTo(0.3);
  months.showNext();
  months.showNext();
  // The browser reports such small moves while the list glides. They must not replace the target.
  view.scrolled(view.scroller.offset + 10);
  expect(opened.place).toBe(2);
  expect(months.month.value.month).toBe(8);
});

test('keeps its place when the window or two fingers change the height of the months', async () => {
  await using opened = await openMonths();
  const { view } = opened;
  opened.scrollTo(3.25);
  // Places are kept in rows, so 3.25 stays while its offset in pixels changes. Without a zoom the
  // months take on the new height of the view.
  view.layOut({ ...box, height: 597 });
  expect([opened.place, view.monthHeight]).toEqual([3.25, 597]);

  // A date that was asked for is placed anew instead: at 1200 pixels a week is 192 high, and with
  // four weeks above that of June 24 the edge lies 48 pixels into June.
  opened.months.showDate(DateTime.wall(2025, 6, 24));
  view.layOut({ ...box, height: 1200 });
  expect(opened.place).toBeCloseTo(48 / 1200);

  const y = 200;
  const under = view.scroller.place + y / view.monthHeight;
  // The row under y is place + y / height, so the place has to shift by 200 / 1200 - 200 / 900 to
  // keep it there.
  view.zoomTo(900, y);
  expect(view.scroller.place + y / view.monthHeight).toBeCloseTo(under);
  // The zoom is limited to 1280, and from then on a new box no longer changes the height.
  view.zoomTo(5000, y);
  view.layOut(box);
  expect(view.monthHeight).toBe(1280);
});

test('comes to rest on whole months if the user wants that, after scrolling only', async () => {
  await using opened = await openMonths();
  const { clock, settings, months } = opened;
  const restOf = (place: number) => {
    opened.scrollTo(place);
    clock.advance(500);
    return opened.place;
  };
  expect(restOf(0.8)).toBeCloseTo(0.8);
  settings.change({ autoScrollSnap: true });
  await settings.saveAllSettings();
  // The nearest rest is ceil(place - 0.5): 0.5 gives 0, and 1.51 gives 2.
  expect([0.5, 1.51].map(restOf)).toEqual([0, 2]);

  // This date stands at 48 / 600 = 0.08, off the edge of a month. No scrolling by the user came
  // before the rest, so it stays there.
  months.showDate(DateTime.wall(2025, 6, 24));
  opened.view.rested();
  clock.advance(500);
  expect(opened.place).toBeGreaterThan(0);
});

test('draws what is seen after a jump, then one month at a time to which the user may turn', async () => {
  await using opened = await openMonths();
  const { view } = opened;
  const { scroller } = view;
  const today = monthIndexSince1900(june);
  const drawn = () => scroller.drawn.map(index => index - today);
  const settle = () => {
    const steps = [drawn()];
    // The scroller keeps the same list when there is nothing to add or drop. The loop ends by that
    // identity, not by comparing contents.
    for (let before = scroller.drawn; ; before = scroller.drawn) {
      scroller.drawNext(today);
      if (scroller.drawn === before) return steps;
      steps.push(drawn());
    }
  };
  // The jump draws only June. Then the month after it comes before the one ahead of it.
  expect(settle()).toEqual([[0], [0, 1], [-1, 0, 1]]);
  expect(scroller.sightOf(today)).toEqual({ top: 0, bottom: 600 });
  expect(scroller.sightOf(today + 1)).toEqual({ top: 0, bottom: 0 });

  // While the list moves on, the next month is ready before it is seen.
  opened.scrollTo(1.5);
  // At 1.5 months 1 and 2 are in sight, and 3 is added at once because the list moves down. The
  // next step drops -1, but keeps 0 and 1 as the current month and its follower.
  expect(settle()).toEqual([
    [-1, 0, 1, 2, 3],
    [0, 1, 2, 3],
  ]);
  // Only what was jumped to has to be there with all its items.
  expect(scroller.sightOf(today + 2)).toEqual({ top: 0, bottom: 0 });
});

test('follows the selected day only when it leaves the view', async () => {
  await using opened = await openMonths();
  const { selection } = opened;
  // The middle of its week lies at 508 + 46 = 554 pixels, still within 600. July 1 is in the same
  // week, but is looked up on the page of July, which begins at 600.
  selection.day = DateTime.wall(2025, 6, 30);
  expect(opened.place).toBe(0);
  selection.day = DateTime.wall(2025, 7, 1);
  expect(opened.place).toBe(1);
});

test('what is on a day is seen in its bars, and where there are only dots, on the chosen day alone', async () => {
  await using opened = await openMonths();
  const { months, view } = opened;
  const seen = () => [1, 30, 31].map(day => months.showsDay(DateTime.wall(2025, 6, day)));
  expect(seen()).toEqual([true, true, false]);
  // Without lanes for bars only the chosen day counts: June 1, which was selected on opening.
  view.layOut({ width: 390, height: 345, coveredHeight: 0 });
  expect(seen()).toEqual([true, false, false]);
});

test('a chosen day that the user leaves behind becomes the same day of the month in sight', async () => {
  await using opened = await openMonths(DateTime.wall(2025, 1, 31));
  const { months, selection } = opened;
  const chosen = () => selection.day?.formatDateKey();
  months.showNext();
  expect(chosen()).toBe('2025-02-28');
  // Still in sight, though March fills more of the view.
  opened.scrollTo(1.6);
  // The view begins at 1.6, above the middle of the week of February 28, so the day is not
  // replaced yet.
  expect([months.month.value.month, chosen()]).toEqual([3, '2025-02-28']);
  // The list stays where the user has left it.
  opened.scrollTo(10.8);
  expect(opened.place).toBeCloseTo(10.8);
  // The day is taken from the last choice, now the 28th. The 31st from the start is not
  // remembered.
  expect(chosen()).toBe('2025-12-28');
});

test('the chosen day stays in sight when a phone is laid on its side', async () => {
  await using opened = await openMonths(DateTime.wall(2025, 6, 12));
  const { view } = opened;
  view.zoomTo(1200, 0);
  opened.scrollTo(0.1);
  // The view shrinks from 0.5 to 0.25 months. From 0.1 it would end at 0.35, above the middle of
  // the week at 528 / 1200 = 0.44, so the list has to move.
  view.layOut({ ...box, height: 300 });
  const middleOfWeek = (48 + 2.5 * 192) / 1200;
  expect(opened.place).toBeLessThan(middleOfWeek);
  expect(opened.place + view.scroller.rowsInView).toBeGreaterThan(middleOfWeek);
});

test('nothing moves away from under a hand, also after it has scrolled', async () => {
  await using opened = await openMonths();
  const { clock, settings, selection, view } = opened;
  settings.change({ autoScrollSnap: true });
  view.hands.isBusy.value = true;
  opened.scrollTo(1.4);
  clock.advance(1000);
  // Both the snap, which would lead to 1, and the change of the chosen day wait while the hand is
  // busy.
  expect([opened.place, selection.day?.month]).toEqual([expect.closeTo(1.4), 6]);
  view.hands.isBusy.value = false;
  clock.advance(1000);
  // Letting go cancels the snap for good, but the chosen day now follows to July, which fills 0.6
  // of the view.
  expect([opened.place, selection.day?.month]).toEqual([expect.closeTo(1.4), 7]);
});
