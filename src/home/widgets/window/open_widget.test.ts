/*
 * Runs OpenWidgetState against real services on a test device and checks that a change anywhere in
 * them reaches the content of the widget. Each test opens a widget, changes data through a
 * manager, moves the clock on by hand and reads the content again. The clock has to move because
 * refreshes wait for a pause first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { signedInUsers } from '../../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../../cloud/session/user_manager.ts';
import { courseManagerKey } from '../../../courses/data/course_manager.ts';
import { Timetable } from '../../../courses/data/timetable.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { TodoItem } from '../../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { todoManagerKey } from '../../../todos/changes/todo_manager.ts';
import type { WidgetContentOf, WidgetKind } from '../kinds/widget_content.ts';
import { OpenWidgetState } from './open_widget.ts';

let device: TestDevice;
let services: Services;
const users = signedInUsers();

beforeEach(async () => {
  for (const level of ['info', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // Two minutes before midnight, so that a test can reach the next day with a small step of the
  // clock.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 23, 58) });
  services = new Services(await startServices(device)).provide(userManagerKey, users);
});
afterEach(() => device.dispose());

async function openWidget<Kind extends WidgetKind>(kind: Kind) {
  const state = new OpenWidgetState({ services, kind, size: 'large' });
  const close = state.attach(() => {});
  // Lets everything load.
  await new Promise(resolve => setTimeout(resolve));
  // Longer than either pause of a refresh, so the one that follows the loading is done before a
  // test begins.
  device.clock.advance(1_000);
  // Content is handed out as a function because each refresh puts a new object into the state; a
  // value taken here would go stale.
  return { state, close, content: () => state.content as WidgetContentOf<Kind> | null };
}

const dentist = new CalendarEvent({ id: '1', title: '牙医', start: DateTime.wall(2027, 1, 7, 9) });

test('an open widget shows each change within a second, and the new day', async () => {
  const { content, close } = await openWidget('upcoming');
  const titles = () => {
    device.clock.advance(1_000);
    return content()?.items.map(({ title, dayLabel }) => `${dayLabel} ${title}`);
  };
  const events = services.get(eventManagerKey);
  await events.addEvent(dentist);
  expect(titles()).toEqual(['明天 牙医']);
  await events.deleteEvent('1');
  expect(titles()).toEqual([]);
  await events.addEvent(dentist);
  await services
    .get(todoManagerKey)
    .addTodo(new TodoItem({ title: '买票', start: DateTime.wall(2027, 1, 7) }));
  expect(titles()).toEqual(['明天 买票', '明天 牙医']);
  // One day covers today alone. It is still the 6th, so both items of the 7th drop out.
  services.get(appSettingsKey).change({ upcomingWidgetDays: 1 });
  expect(titles()).toEqual([]);
  // Midnight passes without any change to the data. The tick of the minute refreshes the widget,
  // the 7th becomes today, and both items are back within the single day.
  device.clock.advance(2 * 60_000);
  expect(titles()).toEqual(['今天 买票', '今天 牙医']);

  close();
  // Watched only after closing, so that earlier reads do not count. An hour of ticks and a deleted
  // event must then cause none.
  const read = vi.spyOn(services.get(agendaItemsKey), 'viewEntriesOfRange');
  await events.deleteEvent('1');
  device.clock.advance(3_600_000);
  expect(read).not.toHaveBeenCalled();
});

test('a changed festival shows, too', async () => {
  const { content } = await openWidget('holiday');
  await services
    .get(holidayManagerKey)
    .create({ name: '店庆', type: 'solar', month: 1, day: 7, enable: true });
  device.clock.advance(1_000);
  expect(content()?.days[0]).toMatchObject({ title: '店庆', days: 1 });
});

test('the timetable has all terms that run, whichever the user looks at', async () => {
  const courses = services.get(courseManagerKey);
  const termStart = DateTime.wall(2027, 1, 4);
  // Both terms start on the Monday of the current week, so both are running and differ only in
  // length.
  const termOf = (uuid: string, totalWeeks: number) =>
    new Timetable({ uuid, name: uuid, timezone: '', termStart, totalWeeks });
  await courses.saveTogether([termOf('child1', 20), termOf('child2', 16)]);
  const { content } = await openWidget('course');
  await courses.selectTimetable('child2');
  device.clock.advance(1_000);
  // The longer term sets the count: 20 weeks of child1 against 16, although child2 is selected.
  // Once child2 has 22, it takes over.
  expect(content()?.timetable?.weekCount).toBe(20);
  await courses.saveTimetable(termOf('child2', 22));
  device.clock.advance(1_000);
  expect(content()?.timetable?.weekCount).toBe(22);
});
