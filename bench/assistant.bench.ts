import { createTestDevice } from '../host/testing/test_device.ts';
import { ConversationMemory } from '../src/ai/conversation/conversation_memory.ts';
import { agendaForAi } from '../src/ai/conversation/private_items.ts';
import { RequestContext } from '../src/ai/conversation/request_context.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { eventManagerKey } from '../src/events/store/event_manager.ts';
import { todoManagerKey } from '../src/todos/changes/todo_manager.ts';
import { recordManagerKey } from '../src/trackers/data/record_manager.ts';
import type { Bench } from './harness.ts';
import { manyRecords } from './many_records.ts';
import { manyTodos } from './many_todos.ts';
import { usualEvents } from './usual_events.ts';

/**
 * How long it takes to collect what goes along with a request, from 10,000 events, 5,000 todos and 20,000 records. The
 * window waits for each part.
 */
export const bench: Bench = async measure => {
  await using device = await createTestDevice();
  const { clock } = device;
  const services = await startServices(device);
  await services.get(eventManagerKey).addEventList(usualEvents(10_000));
  const todos = manyTodos(clock.today);
  await services.get(todoManagerKey).change(edit => {
    for (const todo of todos) edit.addTodo(todo);
  });
  await services.get(recordManagerKey).createRecords(manyRecords(clock.today));

  const chat = { messages: [], memory: new ConversationMemory(clock) };
  const question = '整理上个月和跑步有关的合同';
  const contextOf = (action: string, changes = {}) => {
    const intent = { action, fields: {}, ...changes };
    return new RequestContext({ services, chat, askedAt: clock.now, input: question, question, intent });
  };
  await measure('what a question needs', () => contextOf('chat').recentTurns);
  await measure('todos', () => contextOf('suggest_todo').todoMaps);
  await measure('records', () => contextOf('query_record').recordMaps);
  await measure('what was changed lately', () => contextOf('update', { contextMinutes: 60 }).candidates);
  const [startDate, endDate] = ['2025-01-01', '2025-12-31'];
  await measure('events of a year', () => contextOf('summarize', { startDate, endDate }).candidateMaps);
  await measure('the coming month', () => agendaForAi(services, clock.today, clock.today.addDays(30)));
};
