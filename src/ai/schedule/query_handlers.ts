import { nextTurn } from '../../base/async/in_turns.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { findItemById, mostCandidates } from '../conversation/candidate_items.ts';
import { agendaForAi } from '../conversation/private_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { isAppointment } from '../items/busy_entries.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { postNextStepHints } from '../routing/next_step_hints.ts';
import { readObjectLines } from './planned_events.ts';

export const queryEvent: ActionHandler = async request => {
  await request.services.get(agendaItemsKey).whenLoaded();
  await showFoundItems(request, await appointmentsOf(request));
};

export const queryTodo: ActionHandler = async request => {
  await request.services.get(agendaItemsKey).whenLoaded();
  await showFoundItems(request, []);
  postNextStepHints(request, request.intent.nextActions);
};

/** With notes, records and festivals, the usual candidates of a full month end after some days. */
async function appointmentsOf({ services, context, intent }: ActionRequest): Promise<readonly AgendaItem[]> {
  const { candidates } = context;
  const [first, last] = [readAiTime(intent.startDate), readAiTime(intent.endDate)];
  const found = new Map(candidates.map(item => [item.id, item]));
  if (first && last && candidates.length >= mostCandidates) {
    for (let day = first.date; !day.isAfter(last) && found.size < mostFound; day = day.addDays(7)) {
      await nextTurn();
      const end = day.addDays(6);
      for (const item of agendaForAi(services, day, end.isAfter(last) ? last : end)) found.set(item.id, item);
    }
  }
  return [...found.values()].filter(item => isAppointment(services, item));
}

const mostFound = 2000;
/** Titles and times are what is asked for, not long texts. */
const limits = { maxFieldChars: 200, maxItems: 500, maxTotalBytes: 200_000 };

/** Of these and of the todos, those that answer the question, as the service picks them. */
async function showFoundItems(request: ActionRequest, items: readonly AgendaItem[]): Promise<void> {
  const { services, context } = request;
  request.showProgress('queryEvent');
  const { items: calendarData } = truncateItemsForService(
    items.map(item => item.toBriefMap()),
    limits,
  );
  const { items: todoData } = truncateItemsForService(context.todoMaps, limits);
  const answer = await request.showAnswer(
    'query-schedule',
    {
      calendarData: JSON.stringify(calendarData),
      ...(todoData.length > 0 && { todoData: JSON.stringify(todoData) }),
    },
    () => '',
  );
  const sentIds = new Set([...calendarData, ...todoData].map(({ id }) => textForm(id)));
  const named = new Set(readObjectLines(answer).map(({ id }) => textForm(id) ?? ''));
  // A repeating todo may be named by its day and as a whole.
  const days = new Set([...named].filter(id => id.includes('__')).map(id => id.split('__')[0]));
  const found = [...named]
    .filter(id => sentIds.has(id) && !days.has(id))
    .flatMap(id => items.find(item => item.id === id) ?? findItemById(services, id) ?? []);

  showItems(request, found);
}

export function showItems(request: ActionRequest, found: readonly AgendaItem[]): void {
  const { question, memory } = request;
  const isTodo = (item: AgendaItem) => item instanceof TodoItem;
  const [events, todos] = [found.filter(item => !isTodo(item)), found.filter(isTodo)];
  // 第二个 counts as they stand there.
  const inOrder = [...events, ...todos];
  memory.recordTouchedItems(inOrder, 'query');
  const relatedIds = inOrder.map(({ id }) => id);
  request.recordQueryResult(question, '日程和待办查询', { relatedIds });
  if (found.length === 0) request.addAssistantText('未查询到任何相关日程或待办');
  if (events.length > 0) {
    request.addCard({ kind: 'eventCardList', text: `找到${events.length}个相关日程`, items: events });
    request.addNavigationLink('去看看日程', { destination: 'schedule' });
  }
  if (todos.length > 0) {
    request.addCard({ kind: 'eventCardList', text: `找到${todos.length}个相关待办`, items: todos });
    request.addNavigationLink('去看看待办', { destination: 'todo' });
  }
}
