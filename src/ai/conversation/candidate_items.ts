import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { ContextEntity, ConversationMemory } from './conversation_memory.ts';
import { isContextDependent } from './is_context_dependent.ts';
import { agendaForAi, isPrivate } from './private_items.ts';

export interface CandidateRequest {
  readonly services: Services;
  readonly memory: ConversationMemory;
  readonly action: string;
  readonly question: string;
  readonly askedAt: DateTime;
  /** The time that the request names; null unless both ends are known. */
  readonly range: { readonly start: DateTime; readonly end: DateTime } | null;
  /** How many minutes back the conversation matters. */
  readonly contextMinutes: number;
  /** Things shown or changed lately that go along with the request, newest first. */
  readonly entities: readonly ContextEntity[];
}

const changesItems = /^(update|pending_update|delete|batch_delete|set_reminder)$/;
const concernsTodos = /^(split_todo|generate_checklist|plan|summarize|query|conflict|suggest_todo)$/;
const showsItems = /^(query|query_todo|create|update|set_reminder)$/;
const mostCandidates = 120;
const daysAhead = 30;

/** Selects the events and todos that a request may be about. */
export function selectCandidateItems(request: CandidateRequest): readonly AgendaItem[] {
  const { services, action, question, range, contextMinutes } = request;
  const refersToShown = contextMinutes >= 1 || (isContextDependent(question) && !range);
  const items =
    changesItems.test(action) && refersToShown
      ? shownItems(request)
      : contextMinutes >= 1
        ? itemsOfLately(request)
        : itemsOfRange(request);
  return withoutDoubles(items).filter(item => !item.deletedAt && !isPrivate(services, item));
}

function shownItems({ services, entities }: CandidateRequest): readonly AgendaItem[] {
  const [newest] = entities;
  const isResult = ({ entityType }: ContextEntity) => entityType === 'query_result';
  const isOfItems = ({ sourceAction }: ContextEntity) => showsItems.test(sourceAction);
  // After notes, records or another kind of answer, 第二个 means one of those and no item.
  if (newest && /^(note|record)$/.test(newest.entityType)) return [];
  if (newest && isResult(newest) && !isOfItems(newest)) return [];
  const result = entities.find(entity => isResult(entity) && isOfItems(entity));
  if (!result) return entities.flatMap(entity => itemOfEntity(services, entity) ?? []);
  return result.relatedIds.flatMap(id => findItemById(services, id) ?? []);
}

function itemsOfRange({
  services,
  action,
  question,
  range,
  askedAt,
}: CandidateRequest): readonly AgendaItem[] {
  // 今天有什么日程和待办 is about both.
  const isAboutTodos = question.includes('待办') && !/日程|安排|行程/.test(question);
  const allTodos = () => services.get(todoManagerKey).todos;
  if (range) {
    const { start, end } = range;
    const isInRange = (item: AgendaItem) => {
      const day = item.deviceStart()?.date;
      return !day || !(day.isBefore(start.date) || day.isAfter(end.date));
    };
    const listed = firstItems(services, start.date, end.date);
    return [
      ...(isAboutTodos ? listed.filter(item => item instanceof TodoItem) : listed),
      ...(changesItems.test(action) ? allTodos().filter(isInRange) : []),
    ];
  }
  if (changesItems.test(action) && isAboutTodos) return allTodos().slice(0, mostCandidates);
  if (!/^(plan|conflict)$/.test(action)) return [];
  return firstItems(services, askedAt.date, askedAt.date.addDays(daysAhead));
}

/**
 * The first items of these days. More would not fit into a request, and for a whole year the window would have to wait.
 */
function firstItems(services: Services, firstDay: DateTime, lastDay: DateTime): readonly AgendaItem[] {
  const items = new Map<string, AgendaItem>();
  for (let day = firstDay; !day.isAfter(lastDay) && items.size < mostCandidates; day = day.addDays(7)) {
    const end = day.addDays(6);
    for (const item of agendaForAi(services, day, end.isAfter(lastDay) ? lastDay : end))
      items.set(item.id, item);
  }
  return [...items.values()].slice(0, mostCandidates);
}

/** Items that were worked on in the minutes before, in the conversation or elsewhere; the newest first. */
function itemsOfLately(request: CandidateRequest): readonly AgendaItem[] {
  const { services, memory, action, askedAt, contextMinutes, entities } = request;
  const since = askedAt.add(-contextMinutes * microsPerMinute);
  const withTodos = changesItems.test(action) || concernsTodos.test(action);
  const isNew = ({ createdAt, updatedAt }: Pick<AgendaItem, 'createdAt' | 'updatedAt'>) =>
    [createdAt, updatedAt].some(time => time?.isAfter(since));
  const items = [
    ...entities
      .filter(({ entityType }) => withTodos || entityType !== 'todo')
      .flatMap(entity => itemOfEntity(services, entity) ?? []),
    ...memory.createdItems
      .filter(({ createdAt }) => createdAt.isAfter(since))
      .flatMap(({ id }) => findItemById(services, id) ?? []),
    ...services.get(eventManagerKey).events.filter(isNew),
    ...(withTodos ? services.get(todoManagerKey).todos.filter(isNew) : []),
  ];
  const changedAt = ({ createdAt, updatedAt }: AgendaItem) => (updatedAt ?? createdAt)?.instant ?? 0;
  return [...withoutDoubles(items)].sort((a, b) => changedAt(b) - changedAt(a)).slice(0, withTodos ? 20 : 12);
}

export function withoutDoubles(items: readonly AgendaItem[]): readonly AgendaItem[] {
  return [...new Map(items.map(item => [item.id, item])).values()];
}

/** Finds an event or a todo, or one of its days. Null when it is gone, or neither, such as a note. */
export function findItemById(services: Services, id: string): AgendaItem | null {
  return services.get(eventManagerKey).getEvent(id) ?? services.get(todoManagerKey).getTodo(id);
}

function itemOfEntity(services: Services, { entityType, id }: ContextEntity): AgendaItem | null {
  if (entityType === 'todo') return services.get(todoManagerKey).getTodo(id);
  const isEvent = /^(calendar|special)_event$/.test(entityType);
  return isEvent ? services.get(eventManagerKey).getEvent(id) : null;
}
