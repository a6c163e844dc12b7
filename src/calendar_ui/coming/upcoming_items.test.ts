import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { UpcomingItemsState, upcomingDateText } from './upcoming_items.ts';

let device: TestDevice;
let services: Services;
// Two days before the clocks of New York go forward, on 14 March.
const today = DateTime.wall(2027, 3, 12);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const timeZone = findZone('America/New_York');
  if (!timeZone) throw new Error('No such zone');
  device = await createTestDevice({ now: today.with({ hour: 23, minute: 59 }), timeZone });
  services = await startServices(device);
});
afterEach(() => device.dispose());

test('shows whole days, todos from yesterday on, and moves on at midnight', async () => {
  const days = [-1, 0, 3, 29, 30];
  const startOf = (day: number) => today.addDays(day).with({ hour: 23, minute: 30 });
  const events = days.map(day => new CalendarEvent({ id: `event ${day}`, start: startOf(day) }));
  await services.get(eventManagerKey).addEventList(events);
  await services.get(todoManagerKey).change(edit => {
    for (const day of days) edit.addTodo(new TodoItem({ id: `todo ${day}`, start: startOf(day) }));
  });

  const upcoming = new UpcomingItemsState({ services, dayCount: 30 });
  const hide = upcoming.attach(() => {});
  const shown = () => upcoming.entries.map(entry => `${entry.id}: ${upcoming.daysAway(entry)}`);
  expect(shown()).toEqual([
    'todo -1: -1',
    'event 0: 0',
    'todo 0: 0',
    'event 3: 3',
    'todo 3: 3',
    'event 29: 29',
    'todo 29: 29',
  ]);
  device.clock.advance(60_000);
  expect(shown()).toEqual([
    'todo 0: -1',
    'event 3: 2',
    'todo 3: 2',
    'event 29: 28',
    'todo 29: 28',
    'event 30: 29',
    'todo 30: 29',
  ]);
  expect(upcoming.entries.slice(0, 1).map(upcomingDateText)).toEqual(['3月12日 周五  23:30']);
  hide();
});
