import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { groupBy } from '../../calendar_ui/check/schedule_analysis.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { type SpecialDayKind, specialDayKindLabel } from '../../special_days/form/special_day_kind.ts';
import { specialDaysOf } from '../../special_days/events/find_special_days.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import type { ActionRequest } from '../conversation/action_request.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';
import { agendaForAi, isPrivate } from '../conversation/private_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { isSpecialDay, meantItem } from './meant_item.ts';

/** What was shown is meant, and there is only one. */
const directReference = /^(把它|给它|删掉它|删除它|改到|改成)/;
/** 站会改到六点 and 把周报标为完成 name what they mean. */
export const namesItem =
  /^(?:请|帮我)*把?(?![它这那上下前刚第最剩就还也再都改全所])[^，,。]{2,}?(?:改[到成]|标[为记])/;
const allDays = /每(?:天|日|周|星期|个?月|年|次)|系列/;
/** Within 下周 it is only those. */
const every = /都|全部|所有/;
const [daysBefore, daysAhead] = [1, 14];
/** Titles and times tell them apart, not long texts. */
const limits = { maxItems: 200, maxFieldChars: 200 };

/** The events and todos that a request speaks of, as the service picks them. Each is a day, or all that is stored of it. */
export async function chooseItems(request: ActionRequest): Promise<readonly AgendaItem[]> {
  const { services, context, question, intent, askedAt } = request;
  await services.get(agendaItemsKey).whenLoaded();
  const isItem = ({ id }: AgendaItem) => findItemById(services, id) !== null;
  const known = [...namedSpecialDays(request), ...context.candidates.filter(isItem)];
  const refersToShown = (intent.contextMinutes ?? 0) >= 1;
  const isFollowUp = refersToShown || (isContextDependent(question) && !namesItem.test(question));
  const isDirect = refersToShown && known.length === 1 && directReference.test(question);
  let picked = isDirect ? known : await requestSelectEvents(request, known);
  if (picked.length === 0 && !isFollowUp) {
    const [first, last] = [askedAt.date.addDays(-daysBefore), askedAt.date.addDays(daysAhead)];
    const around = agendaForAi(services, first, last).filter(isItem);
    picked = await requestSelectEvents(request, around);
  }
  if (picked.length === 0 && !isFollowUp) {
    const open = context.todoMaps.filter(todo => todo.is_completed !== true);
    const ids = open.map(({ id }) => textForm(id) ?? '');
    picked = await requestSelectEvents(
      request,
      ids.flatMap(id => services.get(todoManagerKey).getTodo(id) ?? []),
    );
  }
  return [...groupBy(picked, seriesIdOf).values()].flatMap(days => meantDays(request, days));
}

const specialKinds: readonly (readonly [SpecialDayKind, RegExp])[] = [
  ['birthday', /生日/],
  ['anniversary', /纪念日|周年/],
  ['countdown', /倒[数计]/],
];

/** Their next day may be far off. */
function namedSpecialDays({ services, question }: ActionRequest): readonly AgendaItem[] {
  return specialKinds
    .filter(([, words]) => words.test(question))
    .flatMap(([kind]) => specialDaysOf(services, kind).map(({ item }) => item))
    .filter(item => !isPrivate(services, item));
}

/** Then all that fit are meant. */
const several = /都|全部|所有|这些|那些|(?<!第)[两三四五六七八九十几]个/;

/** Whether different items fit, and not days of the same, while the question speaks of one. */
export function isOneOfSeveral({ question }: ActionRequest, items: readonly AgendaItem[]): boolean {
  return new Set(items.map(seriesIdOf)).size > 1 && !several.test(question);
}

function seriesIdOf({ id }: AgendaItem): string {
  return id.split('__')[0] ?? id;
}

/** Of the days of one item. */
function meantDays(
  { services, question, intent, memory, askedAt }: ActionRequest,
  days: readonly [AgendaItem, ...AgendaItem[]],
): readonly AgendaItem[] {
  const series = findItemById(services, seriesIdOf(days[0]));
  const isWithin = Boolean(intent.startDate);
  const isWhole = allDays.test(question) || (!isWithin && every.test(question));
  if (series && (isSpecialDay(series) || (series.recurrence && isWhole))) return [series];
  const meant = days.map(item => meantItem(services, memory, item));
  if (isWithin || meant.length === 1) return meant;
  // Nobody has said when: it is the next one.
  const next = meant.find(item => !item.deviceEnd()?.isBefore(askedAt));
  return next ? [next] : meant.slice(-1);
}

/** The service may name anything: only what it was sent counts, and each once. */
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

/** 妈妈 alone does not say that it is her birthday. */
function specialKindOf({ specialData }: AgendaItem) {
  const { type = 'none' } = specialData ?? {};
  return type !== 'none' && { special_type: specialDayKindLabel(type) };
}
