import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { changeEventDay } from '../../events/operations/save_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { changeByHand } from './change_by_hand.ts';
import { toastCenterKey } from './toast_center.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
});
afterEach(() => device.dispose());

const quarter = durationOf({ minutes: 15 });
const start = DateTime.wall(2027, 1, 4, 10);
const daily = new RecurrenceRule({ frequency: 'daily', count: 9 });
const meeting = { id: 'meeting', title: '周会', start, end: start.with({ hour: 11 }) };

/** What the user sees of the next days, and has recorded. */
function shown(): readonly unknown[] {
  const entries = services.get(agendaItemsKey).viewEntriesOfRange(start, start.addDays(14));
  return [
    ...entries.map(({ title, start, end, completed }) => [title, start.toIso(), end?.toIso(), completed]),
    ...services.get(todoManagerKey).todos.map(({ checklist }) => checklist.map(entry => entry.isCompleted)),
    ...services.get(recordManagerKey).records.map(({ name, value }) => [name, value]),
  ];
}

const move = (scope: 'single' | 'future' | 'all') => () =>
  changeEventDay(services, { seriesId: 'meeting', date: start.addDays(2), scope }, event =>
    event.copyWith({ start: event.start?.add(quarter), end: event.end?.add(quarter) }),
  );
const tick = () => services.get(todoTicksKey).toggleTodoCompletion('run');

test.each<[string, () => Promise<unknown>, { readonly event?: object; readonly todo?: object }]>([
  ['an event that was moved', move('all'), {}],
  ['one day of a series', move('single'), { event: { recurrence: daily } }],
  ['its later days', move('future'), { event: { recurrence: daily } }],
  ['a ticked todo', tick, {}],
  ['a ticked day with its sub-tasks', tick, { todo: { recurrence: daily } }],
  [
    'several things at a time',
    async () => {
      const record = new TrackerRecord({ name: '读书', value: '33', ...recordTimeOf(start) });
      await services.get(recordManagerKey).createRecord(record);
      await services.get(todoManagerKey).deleteTodo('run');
      await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '聚餐', start }));
    },
    {},
  ],
])('%s is taken back, and what was written since stays', async (_, change, { event, todo }) => {
  const [events, todos] = [services.get(eventManagerKey), services.get(todoManagerKey)];
  await events.addEvent(new CalendarEvent({ ...meeting, ...event }));
  const checklist = [new TodoChecklistItem({ content: '热身', isCompleted: true })];
  await todos.addTodo(new TodoItem({ id: 'run', title: '跑步', start, checklist, ...todo }));
  const before = shown();

  await changeByHand(services, change, () => '已更改');
  expect(shown()).not.toEqual(before);
  const { toast, spoken } = services.get(toastCenterKey);
  expect(toast.value?.text).toMatch(/已更改|已完成/);
  await events.saveEvent('meeting', stored => stored.copyWith({ location: '三楼' }));
  device.clock.advance(1_000);
  toast.value?.action?.run();
  await expect.poll(shown).toEqual(before);
  await vi.waitFor(() => {
    device.clock.advance(1_000);
    expect(spoken.value?.text).toBe('已撤销');
  });
  expect(events.getEvent('meeting')?.location).toBe('三楼');
});
