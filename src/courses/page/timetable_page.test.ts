/*
 * Tests the state of the timetable page without drawing it, on a test device whose clock is set by
 * hand. Each test starts the services, saves terms, attaches a page and compares the title, the
 * selected day and the label that leads back. They cover moving between weeks, following the clock
 * past midnight, and keeping or losing the chosen term.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { CourseTimetablePage } from './timetable_page.ts';
import { weekTitles } from './week_texts.ts';

/** A term of 20 weeks, from Monday 31 August to Sunday 17 January. */
const autumn = new Timetable({ uuid: 'autumn', name: '秋季', termStart: DateTime.wall(2026, 8, 31) });
/**
 * Over long before January 2027, so on the days of these tests it never holds today.
 */
const spring = new Timetable({ uuid: 'spring', name: '春季', termStart: DateTime.wall(2026, 2, 23) });
const minute = 60_000;
/**
 * In week 19 of the autumn term: 18 weeks after 31 August is Monday 4 January.
 */
const wednesday = DateTime.wall(2027, 1, 6, 10);

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/**
 * `expect.fail` throws, so the zone is never undefined below.
 */
const timeZone = findZone('Asia/Shanghai') ?? expect.fail();
const inShanghai = (now: DateTime) => createTestDevice({ now, timeZone });

/**
 * Saves the terms before the page exists, then attaches it and waits until it has loaded. `show`
 * attaches the page and returns the function that detaches it, so a test can hide the page and
 * show it again with its state kept.
 */
async function openPage(device: TestDevice, terms: readonly Timetable[] = [autumn]) {
  const services = await startServices(device);
  const courses = services.get(courseManagerKey);
  await courses.saveTogether(terms);
  const page = new CourseTimetablePage({ services });
  const show = () => page.attach(() => {});
  const hide = show();
  await vi.waitFor(() => expect(page.isLoaded).toBe(true));
  return { page, courses, show, hide };
}

/** What stands above the week, the day that is chosen, and what leads back. */
function shown(page: CourseTimetablePage) {
  const [, title] = weekTitles(page.weekNumber, page.displayedWeekStart);
  const back = page.isAwayFromToday ? page.todayActionLabel : '';
  return [title, page.selectedDate.formatDateKey(), back];
}

const next = (page: CourseTimetablePage) => page.stepWeek(1);
const previous = (page: CourseTimetablePage) => page.stepWeek(-1);

// Each row gives a name, the time in Shanghai, the term, the moves and the expected texts. Where a
// term starts on 26 August it ends on Tuesday 12 January: a step from Friday 8 January would reach
// the 15th and is held at the 12th. In the New York row, 9:00 on the 11th in Shanghai is still the
// evening of the 10th there, so week 19 is shown.
test.each<[string, DateTime, Timetable, ((page: CourseTimetablePage) => void)[], string[]]>([
  ['this week', wednesday, autumn, [], ['第 19 周 · 1/4—1/10', '2027-01-06', '']],
  ['the next week', wednesday, autumn, [next], ['第 20 周 · 1/11—1/17', '2027-01-13', '回到本周']],
  [
    'no week after the last',
    wednesday,
    autumn,
    [next, next],
    ['第 20 周 · 1/11—1/17', '2027-01-13', '回到本周'],
  ],
  [
    'the first week before the term',
    DateTime.wall(2026, 8, 20),
    autumn,
    [previous],
    ['第 1 周 · 8/31—9/6', '2026-08-31', ''],
  ],
  [
    'the first week after the term',
    DateTime.wall(2027, 2, 1),
    autumn,
    [next],
    ['第 2 周 · 9/7—9/13', '2026-09-07', '回到开学周'],
  ],
  [
    'weeks that begin on Sunday',
    wednesday,
    autumn.copyWith({ weekStart: 7 }),
    [page => page.openDay(DateTime.wall(2027, 1, 3))],
    ['第 19 周 · 1/3—1/9', '2027-01-03', '回到今天'],
  ],
  [
    'the last day of a term that ends within the week',
    wednesday,
    autumn.copyWith({ termStart: DateTime.wall(2026, 8, 26) }),
    [page => page.selectDate(DateTime.wall(2027, 1, 8)), next],
    ['2027年1月', '2027-01-12', '回到本周'],
  ],
  [
    'today as it is where the term is',
    DateTime.wall(2027, 1, 11, 9),
    autumn.copyWith({ timezone: 'America/New_York' }),
    [],
    ['第 19 周 · 1/4—1/10', '2027-01-10', ''],
  ],
  [
    'the same weekday of the week to which the user scrolls',
    wednesday,
    autumn,
    [page => page.weekScrolled(DateTime.wall(2026, 12, 28))],
    ['第 18 周 · 12/28—1/3', '2026-12-30', '回到本周'],
  ],
])('shows %s', async (_, now, term, moves, expected) => {
  await using device = await inShanghai(now);
  const { page } = await openPage(device, [term]);
  for (const move of moves) move(page);
  expect(shown(page)).toEqual(expected);
  // Whatever the moves were, returning must leave nothing to return to, also when today lies
  // outside the term.
  page.goToToday();
  expect(page.isAwayFromToday).toBe(false);
});

test('goes on to the new day, unless somebody reads the old one', async () => {
  // Two minutes before the end of Sunday, so three minutes later it is Monday and a new week.
  await using device = await inShanghai(DateTime.wall(2027, 1, 10, 23, 58));
  const { page, show, hide } = await openPage(device);
  device.clock.advance(3 * minute);
  expect(shown(page)).toEqual(['第 20 周 · 1/11—1/17', '2027-01-11', '']);

  // In the day view a midnight seen by the page must not move it: the 11th stays while today
  // becomes the 12th. Showing the page again does move it, because the user had chosen no other
  // day.
  page.setViewMode('day');
  device.clock.advance(24 * 60 * minute);
  expect(shown(page)).toEqual(['第 20 周 · 1/11—1/17', '2027-01-11', '回到今天']);
  hide();
  const hideAgain = show();
  expect(shown(page)).toEqual(['第 20 周 · 1/11—1/17', '2027-01-12', '']);
  // The computer slept.
  device.clock.instant += 24 * 60 * minute;
  // The clock has jumped a day without its minutes passing one by one, so this next minute counts
  // as late and moves even the day view on to the 13th.
  device.clock.advance(minute);
  expect(page.selectedDate.day).toBe(13);

  // A day chosen by hand stops the page from following today, but the choice is dropped when the
  // page comes back on a later day: it shows the 14th, not the 15th.
  page.selectDate(DateTime.wall(2027, 1, 15));
  hideAgain();
  device.clock.advance(24 * 60 * minute);
  show();
  expect(shown(page)).toEqual(['第 20 周 · 1/11—1/17', '2027-01-14', '']);
});

// Spring does not hold today, so it opens on its first day, 23 February, which is also the day to
// return to; hence the empty label.
test('another term is shown on its own days, also at the next start, until it is gone', async () => {
  await using device = await inShanghai(wednesday);
  const { page, hide } = await openPage(device, [autumn, spring]);
  page.switchTerm(spring);
  expect([page.currentTerm?.name, ...shown(page)]).toEqual(['春季', '第 1 周 · 2/23—3/1', '2026-02-23', '']);
  hide();
  // The choice is stored in the background, so it must have reached the preferences before the
  // device is reopened.
  await vi.waitFor(() => expect(device.preferences.has('course_last_selected_timetable_uuid')).toBe(true));

  // No terms are saved this time: both must come from what the device has kept.
  const later = await openPage(await device.reopen(), []);
  expect(later.page.currentTerm?.name).toBe('春季');
  await later.courses.saveTimetable(spring.copyWith({ weekStart: 7 }));
  expect(shown(later.page)[0]).toBe('第 1 周 · 2/22—2/28');
  await later.courses.deleteEntity('spring');
  expect([later.page.currentTerm?.name, ...shown(later.page)]).toEqual([
    ...['秋季', '第 19 周 · 1/4—1/10', '2027-01-06', ''],
  ]);
  // With spring gone the page fell back to autumn, which holds today. Without any term there is no
  // week number either.
  await later.courses.deleteEntity('autumn');
  expect([later.page.currentTerm, later.page.weekNumber]).toEqual([null, null]);
});
