/*
 * Checks the state behind the calendar page without drawing it: which view it opens, which page
 * answers calls from outside, and what it shares through the settings and the category filter.
 * Each test gets a new device and new services, with the clock at 10:00 on 6 January 2027. Pages
 * opened within one test share these services, and that is how one page can affect the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { CalendarView } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { type CalendarPageOptions, CalendarPageState } from './calendar_page.ts';
import { calendarPagesKey } from './calendar_pages.ts';

let device: TestDevice;
let services: Services;
const today = DateTime.wall(2027, 1, 6);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 10 }) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

function openPage(options: CalendarPageOptions = {}) {
  const asked: string[] = [];
  const views = (['week', 'month'] as const).map((id: CalendarView) => ({
    id,
    createControl: () => ({
      showPrevious: () => asked.push(`${id} back`),
      showNext: () => asked.push(`${id} on`),
      showDate: (date: DateTime) => asked.push(`${id} ${date.formatDateKey()}`),
    }),
  }));
  const page = new CalendarPageState({ services, views, ...options });
  // Attaching makes the page count as shown, and `hide` undoes it. Pages opened later come on top
  // of those still attached.
  const hide = page.attach(() => {});
  return { page, hide, asked };
}

test('another view shows the same day, and is the one at the next start', () => {
  const { page, asked } = openPage();
  expect(page.viewId).toBe('month');
  page.selection.day = today.addDays(8);
  page.pickView('week');
  // Eight days after 6 January. The new view is told the selected day, while the month view is
  // asked nothing.
  expect(asked).toEqual(['week 2027-01-14']);
  expect(openPage().page.viewId).toBe('week');

  // The page here has no such view, as after a change of versions.
  services.get(appSettingsKey).change({ calendarView: 'year' });
  // The stored view is not among the two given here, so the page falls back to the month.
  expect(openPage().page.viewId).toBe('month');
});

test('pages side by side keep to themselves, and the last one answers from outside', () => {
  const [first, second] = [openPage(), openPage({ initialDate: today.addDays(40) })];
  const pages = services.get(calendarPagesKey);
  pages.top?.returnToday();
  // Only the page opened last is asked, though the first is still attached and shows today
  // already.
  expect([first.asked, second.asked]).toEqual([[], ['month 2027-01-06']]);

  second.hide();
  first.page.selection.day = today.addDays(3);
  pages.top?.returnToday();
  // With the second page hidden, the first is on top again. It leaves 9 January, and its own date
  // goes back to the 6th.
  expect([first.page.date.day, first.asked]).toEqual([6, ['month 2027-01-06']]);
});

test('an embedded page shows all that it is given, and changes nothing outside', () => {
  // Singled out before the page opens, so a page that followed the shared filter would show
  // `categoryIds` below.
  services.get(categoryFilterKey).toggle('default_category_work');
  const { page } = openPage({ embedded: true });
  page.selectCalendarView('week');
  expect(page.filter).toEqual({ showHidden: true });
  expect(services.get(appSettingsKey).calendarView).toBe('month');
  expect(services.get(calendarPagesKey).top).toBe(null);
});

test('the calendars that are singled out hold until they are cleared, also after the page was hidden', () => {
  const { page, hide } = openPage();
  const singledOut = services.get(categoryFilterKey);
  singledOut.toggle('default_category_work');
  expect(page.filter.categoryIds).toEqual(new Set(['default_category_work']));
  hide();
  // Cleared while the page is hidden, so the page has to take up the present filter when it is
  // attached again, not the one it had before.
  singledOut.clear();
  page.attach(() => {});
  expect(page.filter.categoryIds).toEqual(new Set());
});
