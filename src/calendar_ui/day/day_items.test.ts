import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { detailText, timeLines, timeTextOn } from './agenda_item_texts.ts';
import { DayItemsState } from './day_items.ts';
import { findSeries } from './find_series.ts';
import { rowLabel } from './item_labels.ts';

let device: TestDevice;
let services: Services;
/**
 * A Wednesday, which the expected 每周三 relies on. It has no time of day, so it also serves as
 * midnight in the events below.
 */
const today = DateTime.wall(2027, 1, 6);
const weekly = new RecurrenceRule({ frequency: 'weekly' });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 23, minute: 59 }) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * Makes a new state on each call, without attaching it, so its getters answer from what the
 * services hold at that moment.
 */
const itemsOn = (date: DateTime, categoryIds?: ReadonlySet<string>) =>
  new DayItemsState({ services, date, categoryIds });

/**
 * The title repeats the id, and an event without an end ends as it starts. The fields come last,
 * so they can replace any of these.
 */
function event(id: string, start: DateTime, end = start, fields: Partial<CalendarEvent> = {}) {
  return new CalendarEvent({ id, title: id, start, end, ...fields });
}

test('follows its day: ticks, other changes, midnight and another date', async () => {
  const day = itemsOn(today.with({ hour: 15 }));
  const drawn = vi.fn();
  const hide = day.attach(drawn);
  expect([day.entries, day.emptyText]).toEqual([[], '今日暂无日程']);

  await services.get(todoManagerKey).addTodo(new TodoItem({ id: 'call', title: '打电话', start: today }));
  await services.get(todoTicksKey).toggleTodoCompletion('call');
  // These 50 milliseconds leave the clock within 23:59, so the day is still today.
  device.clock.advance(50);
  expect(day.entries).toMatchObject([{ id: 'call', completed: true }]);
  await services.get(todoManagerKey).deleteTodo('call');

  drawn.mockClear();
  device.clock.advance(60_000);
  expect(drawn).toHaveBeenCalled();
  expect(day.emptyText).toBe('当天暂无日程');

  // Acts as a component would that passes another date: the new props are set first, then the
  // state is told.
  day.props = { ...day.props, date: today.addDays(3) };
  day.propsChanged();
  // Cleared after the change of date, so that a call counted below comes from the added event.
  drawn.mockClear();
  await services.get(eventManagerKey).addEvent(event('trip', today.addDays(3)));
  device.clock.advance(50);
  expect([drawn.mock.calls.length > 0, day.entries.map(({ id }) => id)]).toEqual([true, ['trip']]);
  hide();
});

test('shows what ends at midnight only on the day before, and what was singled out also from hidden calendars', async () => {
  // Ends at 00:00 on the 7th, the very moment at which the next day begins.
  const late = event('late', today.with({ hour: 22 }), today.addDays(1));
  const work = event('work', today, today, { categoryId: 'default_category_work' });
  await services.get(eventManagerKey).addEventList([late, work]);
  const only = new Set(['default_category_work']);
  // The event at 00:00 stands before the one at 22:00, although it was added second.
  expect(itemsOn(today).entries.map(({ id }) => id)).toEqual(['work', 'late']);
  expect(itemsOn(today.addDays(1)).entries).toEqual([]);
  expect(itemsOn(today, only).entries.map(({ id }) => id)).toEqual(['work']);
});

test('an empty day tells what is hidden, and shows it again', async () => {
  const calendars = services.get(calendarAccountManagerKey);
  const work = calendars.findCalendarCategory('default_category_work');
  if (!work) throw new Error('No calendar');
  await services.get(eventManagerKey).addEvent(event('work', today, today, { categoryId: work.id }));
  // The item is there, but its calendar is still switched on, so nothing counts as hidden.
  expect(itemsOn(today).hiddenItems).toBeUndefined();
  await calendars.updateCategoriesAndSync([work], current => current.copyWith({ isEnabled: false }));
  // Yesterday has only a solar term, which nobody has hidden.
  expect([-1, 0, 1].map(days => itemsOn(today.addDays(days)).hiddenItems?.hint)).toEqual([
    undefined,
    '隐藏的日历里有 1 项',
    undefined,
  ]);
  // Were there no action, the optional call would do nothing and the next check would find no
  // entry.
  await itemsOn(today).hiddenItems?.action.run();
  expect(itemsOn(today).entries).toHaveLength(1);

  await services.get(eventManagerKey).deleteEvent('work');
  await services.get(todoManagerKey).addTodo(new TodoItem({ id: 'call', start: today }));
  // A function, so that the last line reads the calendars again after they have changed.
  const special = () => calendars.findAccount('special_account')?.calendars ?? [];
  await calendars.updateCategoriesAndSync(special(), current => current.copyWith({ isEnabled: false }));
  // One item brings back the whole account, since all of it was hidden. Festivals and solar terms
  // stay off, because hiddenItems leaves them out of what it restores.
  await itemsOn(today).hiddenItems?.action.run();
  expect(special().flatMap(({ name, isEnabled }) => (isEnabled ? [] : name))).toEqual(['节日', '节气']);
});

test('says of each item what its title does not', async () => {
  const nine = today.with({ hour: 9 });
  const special = (type: 'birthday' | 'countdown') => ({
    allDay: true,
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type }),
  });
  // The weekly event began a week earlier, so today's entry is a repeat whose series has to be
  // found from its id. The night begins at 22:00 on the 5th. The trip ends 30 days after the 6th
  // of January, on the 5th of February, hence 至2.5.
  const events = [
    event('single', nine, nine.with({ hour: 10 }), { location: ' 二楼 ' }),
    event('weekly', today.addDays(-7), today.addDays(-7), { allDay: true, recurrence: weekly }),
    event('night', today.add(-2 * microsPerHour), nine),
    event('trip', nine.addDays(-1), nine.addDays(30)),
    event('holiday', today, today.addDays(2), { allDay: true }),
    event('birthday', today, today, special('birthday')),
    event('countdown', today, today, special('countdown')),
  ];
  await services.get(eventManagerKey).addEventList(events);
  await services.get(todoManagerKey).addTodo(new TodoItem({ id: 'todo', start: nine, recurrence: weekly }));

  const texts = itemsOn(today).entries.map(entry => {
    const series = findSeries(services, entry);
    return [entry.id, rowLabel(entry, series), detailText(entry, today, series), timeLines(entry)];
  });
  // Keyed by id, so this checks the texts and not the order of the entries.
  expect(Object.fromEntries(texts.map(([id, ...rest]) => [id, rest]))).toEqual({
    single: ['单次', '09:00 - 10:00 · 二楼', '09:00\n10:00'],
    'weekly__2027-01-06': ['每周三', '全天 · 每周三', '全天'],
    night: ['单次', '至 09:00', '22:00\n次日09:00'],
    trip: ['单次', '跨日', '09:00\n至2.5'],
    holiday: ['单次', '全天', '全天\n至1.8'],
    birthday: ['生日', '生日', '全天'],
    countdown: ['每年的1月6号', '倒数日', '全天'],
    todo: ['每周三', '09:00 · 待办 · 每周三', '09:00'],
  });
});

test('a flight tells the time where it lands, also on that day', async () => {
  const california = findZone('America/Los_Angeles');
  if (california) setDeviceTimeZone(california);
  // Each is the local time of its own zone. 16:05 in Shanghai is 08:05 UTC, which is 00:05 in
  // California, eight hours behind UTC in January. So on the device's clock the flight lands just
  // after midnight on the 7th.
  const [takeOff, landing] = [today.with({ hour: 13 }), today.addDays(1).with({ hour: 16, minute: 5 })];
  const zones = { startTimezone: 'America/Los_Angeles', endTimezone: 'Asia/Shanghai' };
  await services.get(eventManagerKey).addEvent(event('flight', takeOff, landing, zones));
  const texts = [today, today.addDays(1)].map(day =>
    itemsOn(day).entries.map(entry => timeTextOn(entry, day)),
  );
  // The day of landing shows only the end, since the start lies on the day before.
  expect(texts.flat()).toEqual(['13:00 - 次日00:05（上海 16:05）', '至 00:05（上海 16:05）']);
});
