import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { TodoItem } from '../model/todo_item.ts';
import { agendaItemsKey } from '../range/agenda_items.ts';
import type { ViewEntry } from '../range/view_entry.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { moveOccurrenceWithScope } from './move_occurrence.ts';

let device: TestDevice;
let services: Services;
const march = (day: number, hour = 0, minute = 0) => DateTime.wall(2027, 3, day, hour, minute);
const weekly = new RecurrenceRule({ frequency: 'weekly', count: 5 });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: march(1, 8) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
const entries = () => services.get(agendaItemsKey).viewEntriesOfRange(march(1), march(31));
const shown = () => entries().map(({ start, end }) => `${start.day} ${start.hour}-${end?.hour}`);

function entryOn(day: number): ViewEntry {
  const entry = entries().find(({ start }) => start.day === day);
  if (!entry) throw new Error(`Nothing on ${day}`);
  return entry;
}

/** Waits for the question which days are meant, and presses the row of that number; null turns away. */
async function answer(row: number | null): Promise<void> {
  const question = await vi.waitUntil(() => services.get(presenterKey).layers.find(layer => layer.open));
  if (question.content.kind !== 'choice') throw new Error(question.content.kind);
  if (row === null) question.dismiss();
  else question.content.question.choices[row]?.value();
}

async function move(day: number, start: DateTime, row: number | null): Promise<boolean> {
  const moved = moveOccurrenceWithScope(services, entryOn(day), { start });
  await answer(row);
  return moved;
}

test('days that were deleted or moved alone stay so when the whole series moves', async () => {
  await events().addEvent(
    new CalendarEvent({ title: '晨会', start: march(1, 9), end: march(1, 10), recurrence: weekly }),
  );
  await events().saveEvent(events().events[0]?.id ?? '', event => event.copyWith({ exDates: [march(8, 9)] }));
  expect(await move(15, march(18, 14), 0)).toBe(true);
  // No calendar is open that would show the event there.
  expect(services.get(toastCenterKey).toast.value?.text).toBe('已安排在3月18日 周四 14:00');
  expect(shown()).toEqual(['1 9-10', '18 14-15', '22 9-10', '29 9-10']);
  expect(await move(22, march(23, 9), null)).toBe(false);
  expect(await move(22, march(23, 9), 2)).toBe(true);
  expect(shown()).toEqual(['2 9-10', '18 14-15', '23 9-10', '30 9-10']);
});

test('what is moved to a day off for all workdays is told to begin with the next one', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily', skipHolidays: true });
  await events().addEvent(new CalendarEvent({ title: '晨会', start: march(1, 9), recurrence }));
  expect(await move(8, march(13, 9), 1)).toBe(true);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('已安排在3月15日 周一 09:00');
});

test('a day of a repeating todo moves as well, and keeps its length', async () => {
  await services
    .get(todoManagerKey)
    .addTodo(new TodoItem({ title: '跑步', start: march(1, 7), end: march(1, 8), recurrence: weekly }));
  expect(await move(8, march(10, 7), 1)).toBe(true);
  expect(shown()).toEqual(['1 7-8', '10 7-8', '17 7-8', '24 7-8', '31 7-8']);
});

test('what somebody else has moved or deleted meanwhile stays as it is, and the user hears of it', async () => {
  const toast = () => services.get(toastCenterKey).toast.value?.text;
  await events().addEvent(new CalendarEvent({ id: 'a', title: '', start: march(3, 9), end: march(3, 10) }));
  const held = entryOn(3);
  await events().saveEvent('a', event => event.copyWith({ start: march(5, 9), end: march(5, 10) }));
  expect(await moveOccurrenceWithScope(services, held, { start: march(4, 9) })).toBe(false);
  expect([toast(), shown()]).toEqual(['这个日程的时间刚刚变了，没有移动', ['5 9-10']]);

  const stretched = moveOccurrenceWithScope(services, entryOn(5), { start: march(5, 9), end: march(5, 12) });
  expect([await stretched, shown()]).toEqual([true, ['5 9-12']]);

  const last = entryOn(5);
  await events().deleteEvent('a');
  expect(await moveOccurrenceWithScope(services, last, { start: march(6, 9) })).toBe(false);
  expect([toast(), shown()]).toEqual(['这个日程已被删除', []]);
});
