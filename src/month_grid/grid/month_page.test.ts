import { expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { Ticker } from '../../base/time/ticker.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { PlainTextMeasure } from '../../ui_common/text_measure/plain_text_measure.ts';
import { DaySelection } from './day_selection.ts';
import { MonthPageState } from './month_page.ts';
import type { MonthPageOptions } from './month_page_options.ts';
import { type Sample, sampleServices } from './samples/sample_services.ts';

const june = DateTime.wall(2025, 6);
const july = DateTime.wall(2025, 7);

function openCalendar(device: TestDevice, sample: Sample = {}) {
  const ticker = new Ticker(device.clock, new ValueNotifier(true));
  const services = sampleServices(device, ticker, new PlainTextMeasure(), sample);
  const selection = new DaySelection(june.with({ day: 3 }));
  const open = (month: DateTime, { width = 700, height = 648, options = {} as MonthPageOptions } = {}) => {
    const page = new MonthPageState({ month, width, height, selection, services, options });
    const drawn = { count: 0 };
    page.attach(() => {
      drawn.count += 1;
    });
    return { page, drawn };
  };
  return { services, selection, open };
}

const cellsOf = (page: MonthPageState) => page.content.weeks.flatMap(({ cells }) => cells);

test('a new selection draws two days anew, and only on the page that shows them', async () => {
  await using device = await createTestDevice();
  const { selection, open } = openCalendar(device);
  const [shown, other] = [open(june), open(july)];
  const before = shown.page.content;
  const cellsBefore = cellsOf(shown.page);

  selection.day = june.with({ day: 17 });
  const changed = cellsOf(shown.page).filter(cell => !cellsBefore.includes(cell));
  expect(changed.map(({ info, isSelected }) => [info.date.day, isSelected])).toEqual([
    [3, false],
    [17, true],
  ]);
  expect(shown.page.content.items).toBe(before.items);
  expect(shown.page.content.barGrid).toBe(before.barGrid);
  expect([shown.drawn.count, other.drawn.count]).toEqual([1, 0]);
});

test('an event draws the months anew that show it', async () => {
  await using device = await createTestDevice();
  const { services, open } = openCalendar(device);
  const [first, second] = [open(june), open(july)];
  const cells = cellsOf(second.page);
  // The events of the sample have been told of by then.
  device.clock.advance(1000);

  const start = july.with({ day: 4, hour: 10 });
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '聚餐', start, end: start }));
  expect([first.drawn.count, second.drawn.count]).toEqual([0, 1]);
  expect(second.page.content.items.map(({ entry }) => entry.title)).toEqual(['聚餐']);
  const changed = cellsOf(second.page).filter(cell => !cells.includes(cell));
  expect(changed.map(({ info, itemCount }) => [info.date.day, itemCount])).toEqual([[4, 1]]);
});

test('while the other days are read, a month shows today, and then all days at once', async () => {
  await using device = await createTestDevice();
  const events = [3, 4, 20].map(day => new CalendarEvent({ title: `${day}`, start: june.with({ day }) }));
  const { services, selection } = openCalendar(device, { events });
  const agenda = services.get(agendaItemsKey);
  const today = june.with({ day: 3 }).epochDay;
  agenda.daysAhead = { first: today, last: today };
  const size = { width: 700, height: 648 };
  const firstSight = { top: 0, bottom: size.height };
  const page = new MonthPageState({ month: june, ...size, selection, services, firstSight });
  page.attach(() => {});
  const shown = () => [page.content.items.map(({ entry }) => entry.title).join(' '), page.firstRows];
  const thisWeek = { first: 1, last: 1 };
  expect(shown()).toEqual(['3', thisWeek]);
  page.addOtherItems();
  expect(shown()).toEqual(['3', thisWeek]);
  agenda.endReadingAhead();
  device.clock.advance(50);
  expect(shown()).toEqual(['3 4 20', null]);
});

test('shows only the calendars that are asked for, as bars and as dots', async () => {
  await using device = await createTestDevice();
  const events = ['work', 'home'].map(
    (categoryId, index) => new CalendarEvent({ title: categoryId, categoryId, start: june.addDays(index) }),
  );
  const { open } = openCalendar(device, { events });
  const options = { filter: { categoryIds: new Set(['home']) } };
  const [bars, dots] = [open(june, { options }), open(june, { options, height: 300 })];
  expect(bars.page.content.items.map(({ entry }) => entry.title)).toEqual(['home']);
  const dotted = cellsOf(dots.page).filter(({ dots }) => dots !== null);
  expect(dotted.map(({ info }) => info.date.day)).toEqual([2]);
});

test('today is another day after midnight', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2025, 6, 30, 23, 59) });
  const { open } = openCalendar(device);
  const pages = [open(june), open(july)];
  const todays = () =>
    pages.map(({ page }) => [
      page.content.isCurrentMonth,
      cellsOf(page).find(({ isToday }) => isToday)?.info.date.day,
    ]);
  expect(todays()).toEqual([
    [true, 30],
    [false, undefined],
  ]);
  device.clock.advance(60_000);
  expect(todays()).toEqual([
    [false, undefined],
    [true, 1],
  ]);
});

test('the marker lies over the number of the selected day', async () => {
  await using device = await createTestDevice();
  const { selection, open } = openCalendar(device, { settings: { showWeeks: false } });
  const [wide, narrow] = [open(june), open(june, { width: 693 })];
  const places = () =>
    [wide, narrow].map(
      ({ page }) => page.content.marker && [page.content.marker.left, page.content.marker.top],
    );
  // 3 June 2025 is the Tuesday of the second of six weeks.
  expect(places()).toEqual([
    [104, 102],
    [99 + 27.5, 102],
  ]);
  selection.day = june.with({ day: 4 });
  expect(places()[0]).toEqual([204, 102]);
  expect(wide.page.content.marker?.glides).toBe(true);

  const { props } = wide.page;
  wide.page.props = { ...props, height: 348 };
  wide.page.propsChanged(props);
  expect(places()[0]).toEqual([204, 52]);
  expect(wide.page.content.marker?.glides).toBe(false);

  selection.day = july;
  expect(places()).toEqual([null, null]);
});

test.each([
  ['a step aside', 3, 4, [6, 0]],
  ['a step back to the edge', 4, 2, [-4, 0]],
  ['up to the first week', 22, 1, [0, -2]],
  ['across the month', 2, 27, expect.anything()],
])('the marker swings a little beyond its place, within the grid: %s', async (_, from, to, swing) => {
  await using device = await createTestDevice();
  const { selection, open } = openCalendar(device, { settings: { showWeeks: false } });
  const { page } = open(june);
  selection.day = june.with({ day: from });
  selection.day = june.with({ day: to });
  const { swingX = 0, swingY = 0 } = page.content.marker ?? {};
  expect(Math.hypot(swingX, swingY)).toBeLessThanOrEqual(6.001);
  expect([swingX, swingY].map(way => Math.round(way) + 0)).toEqual(swing);
});

test('weeks are counted from the day that the user has set, if it falls into one of them', async () => {
  await using device = await createTestDevice();
  const customWeekStartDate = june.with({ day: 11 });
  const settings = { customWeekStartDate, customWeekEndDate: july };
  const { open } = openCalendar(device, { settings });
  expect(open(june).page.content.weeks.map(({ number }) => number)).toEqual(['', '', '1', '2', '3', '4']);
});

test('low rows show dots, up to three colours a day', async () => {
  await using device = await createTestDevice();
  const at = (day: number, hour: number) => june.with({ day, hour });
  const colors = { a: 0xffff0000, b: 0xff00ff00, c: 0xff0000ff, d: 0xff000000, clear: 0 };
  const event = (categoryId: string, start: DateTime, end: DateTime, color?: number) =>
    new CalendarEvent({ categoryId, start, end, color: color ?? null });
  const events = [
    event('a', at(3, 9), at(5, 0)),
    ...['a', 'b', 'c', 'd'].map((id, hour) => event(id, at(4, hour + 1), at(4, hour + 2))),
    event('clear', at(10, 22), at(11, 2), 0xff123456),
    event('b', at(12, 1), at(12, 2), 0xff123456),
    event('default_category_note', at(13, 1), at(13, 2), 0xff123456),
    event('b', at(32, 9), at(32, 10)),
    event('b', at(32, 11), at(32, 12)),
    event('clear', at(33, 9), at(33, 10)),
  ];
  const { services, open } = openCalendar(device, { events, colors });
  const { page } = open(june, { width: 500, height: 348 });
  const dots = (of = page) =>
    Object.fromEntries(cellsOf(of).flatMap(({ info, dots }) => (dots ? [[info.date.day, dots.join()]] : [])));
  expect(page.content.barGrid).toBeNull();
  expect(dots()).toEqual({ 3: '', 4: '', 10: '', 12: '', 13: '' });
  services.get(appSettingsKey).change({ enableMultiEventDots: true });
  expect(dots()).toEqual({
    3: '#ff0000',
    4: '#ff0000,#00ff00,#0000ff',
    10: '#123456',
    12: '#00ff00',
    13: '#123456',
  });

  services.get(appSettingsKey).change({ enableMultiEventDots: false });
  const wholeWeeks = open(june, { options: { weekCount: 6, showsDots: 'ofItems' } }).page;
  expect(dots(wholeWeeks)).toMatchObject({
    2: '#00ff00,#00ff00',
    3: 'var(--cv-accent-text)',
    4: '#ff0000,#ff0000,#00ff00',
  });
});
