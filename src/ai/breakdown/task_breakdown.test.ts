import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { todoFromEvent } from '../../todos/breakdown/todo_from_event.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { ScriptedChat } from '../conversation/fixtures/scripted_chat.ts';
import { breakdownContent, TaskBreakdownStepList } from './breakdown_card.ts';
import { BreakdownSheetState } from './breakdown_sheet.ts';
import { requestTaskBreakdown } from './request_task_breakdown.ts';

let device: TestDevice;
let services: Services;
const now = DateTime.wall(2027, 1, 6, 10);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * A function, because services is replaced before each test.
 */
const todos = () => services.get(todoManagerKey);
const textsOf = (todo: TodoItem | null | undefined) => todo?.checklist.map(({ content }) => content);
/**
 * The second step is empty and the third has no content; both are dropped, which leaves 提纲 and 初稿
 * with the keys 0 and 1.
 */
const answer = { title: '述职', checklist: [{ content: '提纲' }, { content: '' }, {}, { content: '初稿' }] };
const intent = { action: 'split_todo' };

test('steps are changed in the conversation and kept once, as a todo of their own', async () => {
  const talk = new ScriptedChat(services);
  await talk.ask('把“述职”拆成步骤', intent, { 'generate-checklist': answer });
  const card = talk.card('todoChecklist');
  const list = new TaskBreakdownStepList(services, card);
  list.add();
  // New steps go on counting, so this one has the key 2. The spaces around it must be gone once it
  // is stored.
  list.setText(2, ' 排练 ');
  list.add();
  // Moving goes by position: 提纲, 初稿, 排练 and an empty step become 初稿, 排练, 提纲 and the empty one.
  list.move(0, 2);
  // Removing goes by key, so this takes out 初稿, although it now stands first.
  list.remove(1);

  // The first attempt to store fails. It must give null and leave the card not done, so that
  // storing can be tried again.
  vi.spyOn(todos(), 'addTodo').mockRejectedValueOnce(new SqlError('full', ''));
  expect([await list.store(), card.content.isDone, todos().todos.length]).toEqual([null, undefined, 0]);
  await Promise.all([list.store(), list.store()]);
  await list.store();
  const [stored, ...others] = todos().todos;
  expect([stored?.title, stored?.listId, textsOf(stored), others]).toEqual([
    ...['述职', 'inbox', ['排练', '提纲'], []],
  ]);

  // A list instead of an object holds no title and no steps, so the message comes in place of a
  // card.
  expect(await talk.ask('把“述职”拆成步骤', intent, { 'generate-checklist': '[]' })).toEqual([
    '未识别到有效的分解任务。',
  ]);
});

test('they are there as soon as each is complete', async () => {
  const talk = new ScriptedChat(services);
  // 48 characters end within the second step, at {"co, and the code fence is still open. The first
  // step is whole and has to show.
  const half = `\`\`\`json\n${JSON.stringify(answer).slice(0, 48)}`;
  await talk.ask('把“述职”拆成步骤', intent, { 'generate-checklist': half });
  expect(talk.card('todoChecklist').content).toMatchObject({
    todo: { title: '述职' },
    steps: [{ text: '提纲' }],
  });
});

test('a repeating todo gets them on all days, beside what was written meanwhile', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  await todos().addTodo(new TodoItem({ id: 'run', title: '晨跑', start: now, recurrence }));
  const steps = ['热身', '拉伸'].map(content => new TodoChecklistItem({ content }));
  const day = new TodoItem({ id: 'run__2027-01-07', title: '晨跑', checklist: steps });
  const sheet = new BreakdownSheetState(breakdownContent(day, false));
  await todos().updateTodo('run', todo =>
    todo.copyWith({ star: true, checklist: [new TodoChecklistItem({ content: '喝水' })] }),
  );
  await new TaskBreakdownStepList(services, sheet).store();
  const stored = todos().getTodo('run');
  // The steps follow 喝水, the star stays, and the series still begins on its first day.
  expect([textsOf(stored), stored?.star, stored?.start]).toEqual([['喝水', '热身', '拉伸'], true, now]);
});

test('an event becomes a todo that begins with the day that is shown', () => {
  const start = DateTime.wall(2027, 1, 4, 9);
  const series = new CalendarEvent({
    ...{ id: 'course', title: '游泳课', location: '东馆', start, end: start.with({ hour: 10 }) },
    recurrence: new RecurrenceRule({ frequency: 'daily', count: 5 }),
    exDates: [start.addDays(3)],
  });
  // The third of five days is shown, 6 January, so three days remain: the 6th, 7th and 8th. The
  // 7th is excluded but still counts towards the 3, and its exclusion is carried over.
  const shown = series.copyWith({ id: 'course__2027-01-06', start: start.addDays(2) });
  const { id, title, location, start: begins, recurrence, exDates } = todoFromEvent(services, shown, series);
  expect([id === 'course', title, location, begins, recurrence?.count, exDates]).toEqual([
    ...[false, '游泳课', '东馆', start.addDays(2), 3, [start.addDays(3)]],
  ]);
});

test('only the title of a task is sent, and a service without an answer gives no steps', async () => {
  await using service = await TestService.start();
  await using own = await createTestDevice({ assistant: await service.startAssistant() });
  // The device is all that is provided; the request needs no started app.
  const around = new Services().provide(deviceKey, own);
  service.assistant.answer('generate-checklist', answer);
  const steps = await requestTaskBreakdown(around, '述职');
  expect(steps.map(({ content }) => content)).toEqual(['提纲', '初稿']);
  const body = { inputText: '述职', originalEvent: '', originalContext: '' };
  // The match allows further fields such as localTime, but exactly one request.
  expect(service.assistant.requests).toMatchObject([{ skill: 'generate-checklist', body }]);
  service.fault('refused', { path: '/cvcal/ai/generate-checklist', status: 429 });
  expect(await requestTaskBreakdown(around, '述职')).toEqual([]);
});
