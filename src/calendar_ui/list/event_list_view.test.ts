import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import { EventListViewState } from './event_list_view.ts';

const today = DateTime.wall(2027, 1, 6);
const categoryId = 'default_category_work';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 10 }) });
  services = (await startServices(device)).provide(textMeasureKey, new PlainTextMeasure());
});
afterEach(() => device.dispose());

const addEvents = (...days: number[]) =>
  services
    .get(eventManagerKey)
    .addEventList(
      days.map(day => new CalendarEvent({ id: `${day}`, categoryId, start: today.addDays(day) })),
    );

function openList() {
  const selection = new DaySelection(today);
  const control = new MonthController(today);
  const place = new DaySelection(today);
  const filter = { isView: true };
  const view = new EventListViewState({ services, control, selection, place, filter });
  const hide = view.attach(() => {});
  view.layOut(600);
  const daysFromToday = (day = 0) => day - today.epochDay;
  return {
    ...{ view, control, selection, hide },
    /** The day at the top and the chosen one. */
    get days() {
      return [view.list.current.day, selection.day?.epochDay].map(daysFromToday);
    },
    scrollBy(distance: number) {
      view.scrolled(view.list.offset + distance);
      view.rested();
      device.clock.advance(150);
    },
  };
}

test('the chosen day stands at the top, whoever moves the other one', async () => {
  await addEvents(-40, 2, 3, 30);
  const opened = openList();
  expect(opened.days).toEqual([0, 0]);
  opened.scrollBy(44);
  expect(opened.days).toEqual([2, 2]);
  opened.selection.day = today.addDays(31);
  expect([opened.days, opened.control.month.value.month]).toEqual([[31, 31], 2]);

  // A day in sight counts as seen, so that nobody is led there after saving something on it.
  opened.control.showDate(today.addDays(2));
  expect([2, 1, 300].map(day => opened.control.showsDay(today.addDays(day)))).toEqual([true, false, false]);

  opened.control.showPrevious();
  opened.view.scrolled(opened.view.list.glideTarget ?? 0);
  opened.view.endGlide();
  expect(opened.days).toEqual([-40, -40]);
});

test('who reads on beyond the week of the chosen day chooses nothing', async () => {
  await addEvents(0, 2, 3, 30);
  const opened = openList();
  opened.scrollBy(108);
  expect(opened.days).toEqual([2, 2]);
  opened.scrollBy(216);
  expect(opened.days).toEqual([30, 2]);
});

test('only after a calendar was switched on or off it begins at today again', async () => {
  await addEvents(1, 60, 61);
  const opened = openList();
  opened.control.showDate(today.addDays(60));
  const changeCalendar = async (changes: { readonly color?: number; readonly isEnabled?: boolean }) => {
    const calendars = services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(categoryId);
    if (category) await calendars.updateCategoriesAndSync([category], stored => stored.copyWith(changes));
    device.clock.advance(50);
  };
  await services.get(eventManagerKey).deleteEvent('60');
  await changeCalendar({ color: 0xff000000 });
  device.clock.advance(24 * 60 * 60_000);
  expect(opened.view.list.current).toMatchObject({ day: today.epochDay + 60, entries: [] });

  await changeCalendar({ isEnabled: false });
  expect(opened.days).toEqual([1, 1]);
  await vi.waitFor(() => expect(opened.view.endsEmpty).toBe(true));
  expect(opened.view.hiddenItems?.hint).toBe('隐藏的日历里有 1 项');

  // The list stays where it is when a calendar was switched in another view.
  opened.control.showDate(today.addDays(60));
  opened.hide();
  await changeCalendar({ isEnabled: true });
  opened.view.attach(() => {});
  expect(opened.view.list.current).toMatchObject({ day: today.epochDay + 60 });
});

test('says that nothing comes only when everything has been read', async () => {
  let finish = () => {};
  const loaded = new Promise<void>(resolve => {
    finish = resolve;
  });
  services.get(agendaItemsKey).addSource({ itemsBetween: () => [], whenLoaded: () => loaded });
  const { view } = openList();
  expect([view.isWaiting, view.endsEmpty]).toEqual([true, false]);
  finish();
  await vi.waitFor(() => expect([view.isWaiting, view.endsEmpty]).toEqual([false, true]));
});
