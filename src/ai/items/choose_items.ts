import type { Services } from '../../app_state/services.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { parseNumberOrNumeral } from '../../calendar_core/typed_dates/numerals.ts';
import { groupBy } from '../../calendar_ui/check/schedule_analysis.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { specialDaysOf } from '../../special_days/events/find_special_days.ts';
import { type SpecialDayKind, specialDayKindLabel } from '../../special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { findItemById, withoutDoubles } from '../conversation/candidate_items.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { buildKeywordSet, relevanceTest } from '../conversation/keyword_set.ts';
import { agendaForAi, isPrivate } from '../conversation/private_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { readSpans } from '../words/named_spans.ts';
import { withoutSpans } from '../words/without_spans.ts';
import { agendaOfDays } from './agenda_of_days.ts';
import { itemDays } from './item_days.ts';
import { isSpecialDay, meantItem, nextDayItem, scopeOfItem } from './meant_item.ts';
import { readAiTime } from './read_drafts.ts';

/** Begins a question about the one item that was shown. */
const directReference = /^(把它|给它|删掉它|删除它|改到|改成)/;
/** A question that names its item, such as 站会改到六点 and 把周报标为完成. */
export const namesItem =
  /^(?:请|帮我)*把?(?:所有(?![的都改这那日待任安事]))?(?![把它这那上下前刚第最剩就还也再都改全所])[^，,。]{2,}?(?:改[到成]|标[为记]|都[删取不])/;
const allDays = /每(?:天|日|周|星期|个?月|年|次)|系列/;
/** A question about all days from now on. 以后 counts only before what is changed: 改到七点，以后再看 is about one day. */
const fromNowOn =
  /(?:以后|今后|往后都|从.{1,6}(?:起|开始)|(?:[天月年号]|周[一二三四五六日]?)开始).*(?:[改换挪调推延删停照]|提前|取消|都|不)|^以后还是/;
/** Words for all items. With a period, such as 下周, all of that time. */
const every = /都|全部|全(?=[删取去清改推])|所有|统统/;
const [daysBefore, daysAhead] = [1, 14];
/** Titles and times tell the items apart, long texts do not. */
const limits = { maxItems: 80, maxFieldChars: 200 };

/**
 * The events and todos that a request speaks of, as the service picks them. An item that repeats stands for one day or
 * for its whole series.
 */
export async function chooseItems(request: ActionRequest): Promise<readonly AgendaItem[]> {
  const { services, context, question, intent, memory } = request;
  // Without a model only the rules understand questions, and they had their turn.
  if (memory.hasModel === false) return [];
  await services.get(agendaItemsKey).whenLoaded();
  const isItem = ({ id }: AgendaItem) => findItemById(services, id) !== null;
  const [first, last] = [readAiTime(intent.startDate), readAiTime(intent.endDate)];
  if (isWholePeriod(request) && first && last) {
    const found = (await agendaOfDays(services, first, last)).filter(isItem);
    return meantItems(request, ofKindAsked(question, found));
  }
  const counted = itemsByPlace(request);
  // A lesson among them can only be changed in its timetable.
  if (counted) return counted.every(isItem) ? counted : [];
  const shown = context.candidates.filter(isItem);
  const refersToShown = (intent.contextMinutes ?? 0) >= 1;
  const isFollowUp = refersToShown || (isContextDependent(question) && !namesItem.test(question));
  if (refersToShown && shown.length === 1 && directReference.test(question))
    return meantItems(request, shown);
  // The name of a deleted item means no other one, even where other titles hold its words.
  const deleted = memory.deletedItems.filter(
    item => !isFollowUp && !findItemById(services, idWithoutDay(item)) && !isPrivate(services, item),
  );
  const pick = async (items: readonly AgendaItem[]) =>
    (await requestSelectEvents(request, items.length > 0 ? [...deleted, ...items] : [])).filter(isItem);
  const all = withoutDoubles([...shown, ...itemsAround(request)]);
  const { named, isAlone } = namedIn(question, all);
  if (isAlone && deleted.length === 0) return meantItems(request, named);
  const likely = await pick(withoutDoubles([...named, ...shown]));
  // An item named by a word, as in 合同那个, may be one of those that were shown, or any other.
  const picked = likely.length > 0 || refersToShown ? likely : await pick(withoutDoubles([...named, ...all]));
  return meantItems(request, picked);
}

const ofAllThatIsThere =
  /^(?:请|帮我|把|清空|清掉|[删取][掉除消]?|所有|全部?|都|的|了|吧|一下|日程|安排|行程|待办|事情?|[\s,，。.!！])*$/;

/** Whether a question is about all that is there in a period, such as 清空下周的日程: no item has to be chosen. */
function isWholePeriod({ question, intent, askedAt }: ActionRequest): boolean {
  const days = readSpans(question, askedAt.date);
  return Boolean(intent.fields.lists_all) && ofAllThatIsThere.test(withoutSpans(question, days));
}

/** Keeps todos where the question speaks of 待办, and events where it speaks of 日程. */
function ofKindAsked(question: string, items: readonly AgendaItem[]): readonly AgendaItem[] {
  const [events, todos] = [/日程|行程/.test(question), question.includes('待办')];
  return events === todos ? items : items.filter(item => item instanceof TodoItem === todos);
}

/**
 * Items whose names the question may hold. `isAlone` tells that it holds the whole title of one, and nothing that may
 * mean another.
 */
function namedIn(question: string, items: readonly AgendaItem[]) {
  const titled = items.filter(({ title }) => title.length > 1 && question.includes(title));
  const rest = titled.reduce((text, { title }) => text.replaceAll(title, ' '), question);
  const relevance = relevanceTest(buildKeywordSet(rest));
  const others = items.filter(item => !titled.includes(item) && relevance([item.title]) > 0);
  const isAlone = titled.length === 1 && others.length === 0 && !/都|全|所有|各|[、和跟与及]/.test(rest);
  return { named: [...titled, ...others], isAlone };
}

/** All items of the days around, and those that the question may name, however far off they are. */
function itemsAround({ services, question, askedAt, context }: ActionRequest): readonly AgendaItem[] {
  const [first, last] = [askedAt.date.addDays(-daysBefore), askedAt.date.addDays(daysAhead)];
  const days = agendaForAi(services, first, last).filter(({ id }) => findItemById(services, id) !== null);
  // One day stands for a series: the next one.
  const ofSeries = groupBy(days, idWithoutDay).values();
  const around = [...ofSeries].map(
    each => each.find(item => !item.deviceEnd()?.isBefore(askedAt)) ?? each[0],
  );
  const known = new Set(around.map(idWithoutDay));
  const relevance = relevanceTest(buildKeywordSet(question));
  const isNamed = ({ title }: AgendaItem) => relevance([title]) > 0;
  const events = services
    .get(eventManagerKey)
    .events.filter(isNamed)
    .map(item => nextDayItem(services, item))
    .filter(({ start }) => start?.isAfter(askedAt));
  const todos = context.todoMaps
    .filter(todo => todo.is_completed !== true)
    .flatMap(({ id }) => services.get(todoManagerKey).getTodo(textForm(id) ?? '') ?? [])
    .map(item => nextDayItem(services, item));
  const others = [...events, ...todos].filter(
    item => !known.has(idWithoutDay(item)) && !isPrivate(services, item),
  );
  return [...namedSpecialDays(services, question), ...others, ...around];
}

function meantItems(request: ActionRequest, picked: readonly AgendaItem[]): readonly AgendaItem[] {
  return [...groupBy(picked, idWithoutDay).values()]
    .flatMap(days => meantDays(request, days))
    .filter(item => isSpecialMeant(request, item));
}

/** Whether a special day may be meant. 把周五的日程都推迟 says nothing of a birthday on that day. */
function isSpecialMeant({ question, intent }: ActionRequest, item: AgendaItem): boolean {
  const refersToShown =
    (intent.contextMinutes ?? 0) >= 1 ||
    (isContextDependent(question) && !namesItem.test(question) && !intent.startDate);
  if (!isSpecialDay(item) || refersToShown) return true;
  return question.includes(item.title) || specialKinds.some(([, words]) => words.test(question));
}

const place = /第([一二三四五六七八九十]+|\d+)[个条项]|最后一?[个条项]/g;
const besidePlace =
  /^(?:[把将给就选按那和与跟、,，。\s]|删[掉除]?|取消|去掉|还有)*(?:$|改|推|提|延|换|挪|调|删|取消|去掉|标|设|加|都|完成|不)/;

/**
 * The items that are named by their places, such as 第二个 and 把第一个和第三个删掉, counted down each list of the last answer. Null
 * where places alone do not say which items are meant.
 */
function itemsByPlace({ services, context, question, intent }: ActionRequest): readonly AgendaItem[] | null {
  const places = [...question.matchAll(place)];
  const isOfList = places.length > 0 && !intent.startDate && besidePlace.test(question.replace(place, ''));
  if (!isOfList || context.shownLists.length === 0) return null;
  return context.shownLists.flatMap(items => {
    const rows = itemDays(services, items).flatMap(day => day.rows);
    const ids = places.map(
      ([, number]) => rows.at(number ? (parseNumberOrNumeral(number) ?? 0) - 1 : -1)?.entry.id,
    );
    return items.filter(({ id }) => ids.includes(id));
  });
}

const specialKinds: readonly (readonly [SpecialDayKind, RegExp])[] = [
  ['birthday', /生日/],
  ['anniversary', /纪念日|周年/],
  ['countdown', /倒[数计]/],
];

/** The special days of a kind that the question names: the next one may be far off. */
function namedSpecialDays(services: Services, question: string): readonly AgendaItem[] {
  return specialKinds
    .filter(([, words]) => words.test(question))
    .flatMap(([kind]) => specialDaysOf(services, kind).map(({ item }) => nextDayItem(services, item)))
    .filter(item => !isPrivate(services, item));
}

/** Words with which all items that fit are meant. */
const several = new RegExp(`${every.source}|这些|那些|(?<!第)[两三四五六七八九十几]个`);

/** Whether a text is about all days of a series: 以后的站会, 每天的站会. */
export function saysAllDays(text: string): boolean {
  return fromNowOn.test(text) || allDays.test(text);
}

/** Which days a change of this day concerns: those after it, too, where the question says so. */
export function scopeAsked({ question }: ActionRequest, item: AgendaItem): SeriesScope {
  return item.id.includes('__') && fromNowOn.test(question) ? 'future' : scopeOfItem(item);
}

/** Whether the question speaks of one item while several fit. Days of the same series count as one. */
export function isOneOfSeveral(request: ActionRequest, items: readonly AgendaItem[]): boolean {
  const { question } = request;
  const count = new Set(items.map(idWithoutDay)).size;
  // 面试和产品评审 names two items, 和李总吃饭 one.
  const named = question.split(/[、和跟与]/).filter(Boolean).length;
  return count > 1 && named < count && !several.test(question) && !isWholePeriod(request);
}

export function idWithoutDay({ id }: AgendaItem): string {
  return id.split('__')[0] ?? id;
}

/** The days that are meant, out of those picked of one item. */
function meantDays(
  { services, question, intent, memory, askedAt }: ActionRequest,
  days: readonly [AgendaItem, ...AgendaItem[]],
): readonly AgendaItem[] {
  const series = findItemById(services, idWithoutDay(days[0]));
  const isWithin = Boolean(intent.startDate);
  // A change of all later days begins on the day that was named, as in 从下周一起, else on the next one.
  if (series?.recurrence && fromNowOn.test(question)) {
    const day = days.find(({ id }) => id !== series.id);
    const isAhead = isWithin || !day?.deviceEnd()?.isBefore(askedAt);
    return [day && isAhead ? day : nextDayItem(services, series)];
  }
  const isOverdue = /逾期|过期/.test(question);
  const isWhole = allDays.test(question) || (!isWithin && !isOverdue && every.test(question));
  if (series && (isSpecialDay(series) || (series.recurrence && isWhole))) return [series];
  const meant = days.map(item => meantItem(services, memory, item));
  if (isWithin || meant.length === 1) return meant;
  // Without a time the next one is meant.
  const next = meant.find(item => !item.deviceEnd()?.isBefore(askedAt));
  return next ? [next] : meant.slice(-1);
}

/** Lets the service pick items. It may name anything: only ids that it was sent count, and each once. */
export async function requestSelectEvents(
  request: ActionRequest,
  items: readonly AgendaItem[],
): Promise<readonly AgendaItem[]> {
  if (items.length === 0) return [];
  const { items: sent } = truncateItemsForService(
    items.map(item => ({ ...item.toBriefMap(), ...specialKindOf(item) })),
    limits,
  );
  const answer = await request.ask('select-events', { calendarData: JSON.stringify(sent) });
  const { ids } = isJsonObject(answer) ? answer : {};
  const picked = new Set(Array.isArray(ids) ? ids.map(String) : []);
  const sentIds = new Set(sent.map(({ id }) => id));
  return items.filter(({ id }) => picked.has(id) && sentIds.has(id));
}

/** Names the kind of a special day: the title 妈妈 does not say that it is her birthday. */
function specialKindOf({ specialData }: AgendaItem) {
  const { type = 'none' } = specialData ?? {};
  return type !== 'none' && { special_type: specialDayKindLabel(type) };
}
