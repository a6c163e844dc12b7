/*
 * Checks how the month card's state moves between days and what it tells of their plans. A helper
 * plays the board: the state only asks for a day through setDate, and the helper answers with new
 * props, without which the state would stay where it is.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../../host/testing/test_device.ts';
import { ValueNotifier } from '../../../base/change/change_notifier.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { Ticker } from '../../../base/time/ticker.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { sampleServices } from '../../../month_grid/grid/samples/sample_services.ts';
import { PlainTextMeasure } from '../../../ui_common/text_measure/plain_text_measure.ts';
import { MonthCalendarCardState } from './month_calendar_card.ts';

async function openCard(date: DateTime, events: readonly CalendarEvent[] = []) {
  // The clock stands at 15 March 2025, which is what card.today gives below.
  const device = await createTestDevice({ now: DateTime.wall(2025, 3, 15, 9) });
  const ticker = new Ticker(device.clock, new ValueNotifier(true));
  const services = sampleServices(device, ticker, new PlainTextMeasure(), { events });
  const setDate = vi.fn((day: DateTime) => {
    // The board answers with the new day.
    const previous = card.props;
    // Props must be replaced before propsChanged(), which copies the new date into the selection.
    card.props = { ...previous, date: day };
    card.propsChanged();
  });
  const actions = { setDate, openRow() {}, openTool() {}, open() {} };
  const card = new MonthCalendarCardState({ services, date, actions });
  card.attach(() => {});
  // Month and day only: 2025-04-30 is cut to 04-30.
  return { card, services, device, shown: () => card.props.date.formatDateKey().slice(5) };
}

test('another month keeps the day as far as it has one, or begins on its 1st', async () => {
  const { card, device, shown } = await openCard(DateTime.wall(2025, 5, 31));
  await using _ = device;
  // April has no 31st, so the day is cut back to the 30th.
  card.stepMonth(-1, true);
  expect(shown()).toBe('04-30');
  card.stepMonth(-1, false);
  expect(shown()).toBe('03-01');
  // Stands for a press in the large month: the state hears the selection and asks the board for
  // that day.
  card.selection.day = DateTime.wall(2025, 4, 2);
  expect(shown()).toBe('04-02');
  // The other way round: the board's answer moves the selection too.
  card.selectDate(card.today);
  expect([shown(), card.selection.day?.day]).toEqual(['03-15', 15]);
});

test('tells the plans of a day, and asks for those of a month once', async () => {
  const at = (day: number, hour: number) => DateTime.wall(2025, 3, day, hour);
  const event = (title: string, start: DateTime, end: DateTime, categoryId = 'work') =>
    new CalendarEvent({ id: title, title, start, end, categoryId });
  // The run ends at midnight, so it belongs to the 3rd alone. The 6th has five plans, of which
  // three are named and two counted. The 5th has only a note and a lesson, which the filter leaves
  // out.
  const events = [
    event('夜跑', at(3, 22), at(4, 0)),
    ...['一', '二', '三', '四', '五'].map((title, hour) => event(title, at(6, 9 + hour), at(6, 10 + hour))),
    event('便签', at(5, 9), at(5, 10), 'default_category_note'),
    event('课', at(5, 9), at(5, 10), 'default_category_course'),
  ];
  const { card, services, device } = await openCard(at(6, 0), events);
  await using _ = device;
  const agenda = services.get(agendaItemsKey);
  const asked = vi.spyOn(agenda, 'placedEntriesOfRange');
  const plans = () => [3, 4, 5, 6].map(day => card.plansOn(DateTime.wall(2025, 3, day)).join(' '));
  expect(plans()).toEqual(['• 夜跑', '', '', '• 一 • 二 • 三 另有 2 项安排']);
  expect([...card.dots.keys()].map(day => DateTime.ofEpochDay(day).day)).toEqual([3, 6]);

  // Still in March, so the grid and the range asked for stay the same.
  card.selectDate(DateTime.wall(2025, 3, 20));
  plans();
  // A Set compares lists by identity: one entry means that each call got the very same list.
  const lists = new Set(asked.mock.results.map(({ value }) => value));
  expect(lists.size).toBe(1);
  await services.get(eventManagerKey).deleteEvent('夜跑');
  expect(plans()[0]).toBe('');
});
