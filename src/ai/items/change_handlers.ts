import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import { syncFieldsToJson } from '../../events/model/sync_record.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { explainFailure } from '../dates/answer_steps.ts';
import { choicesTitle } from '../routing/rewrite_choice.ts';
import { asksToRestore } from '../routing/text_tests.ts';
import { changeItem } from './change_item.ts';
import { type ChangedItems, changeItems } from './change_items.ts';
import { chooseItems, isOneOfSeveral, scopeAsked, seriesIdOf } from './choose_items.ts';
import { describeChange } from './describe_change.ts';
import { isSpecialDay, nextDayItem } from './meant_item.ts';
import { readAiTime } from './read_drafts.ts';
import { restoreItem } from './restore_item.ts';
import { updateDraft, updateItem } from './update_item.ts';
import { setBirthYear, updateSpecialDay } from './update_special_day.ts';

export const updateEvent: ActionHandler = async request => {
  request.showProgress('updateEvent');
  if (asksToRestore(request.question)) return restoreItems(request);
  const items = await chooseItems(request);
  if (items.length === 0) return request.addAssistantText('未找到需要更新的日程。');
  if (asksFirst(request, items)) return;
  if (request.memory.hasModel === false) await proposeAsRead(request, items);
  else await updateItems(request, items);
};

/** Words that rules have read only in part are no order. */
async function proposeAsRead(request: ActionRequest, items: readonly AgendaItem[]): Promise<void> {
  const fields = new Map<AgendaItem, JsonObject>();
  for (const item of items) fields.set(item, await askUpdate(request, item));
  const [unclear] = [...fields].find(([, own]) => Object.keys(own).length === 0) ?? [];
  if (unclear) request.addAssistantText(howToChange(unclear));
  else proposeChange(request, fields);
}

/** As it would be. A check mark is made by a rule of its own. */
function withFields(
  services: Services,
  item: AgendaItem,
  { is_completed: isCompleted, ...fields }: JsonObject = {},
): AgendaItem {
  const changed = Object.keys(fields).length > 0 ? updateDraft(services, item, fields) : item;
  return changed instanceof TodoItem && typeof isCompleted === 'boolean'
    ? changed.copyWith({ isCompleted })
    : changed;
}

export function howToChange({ title }: AgendaItem): string {
  return `「${title}」要改成什么？可以说新的时间、地点或名称，例如“改到周五下午3点”。`;
}

async function restoreItems(request: ActionRequest): Promise<void> {
  const { lastChanges } = request.memory;
  if (lastChanges.length === 0) {
    const text = '没有可以改回的改动。请告诉我要改成什么，例如“把周五的会改到下午3点”。';
    return request.addAssistantText(text);
  }
  const restored = new Map(lastChanges.map(change => [change.after, change]));
  const result = await changeItems(request, [...restored.keys()], item => {
    const change = restored.get(item);
    return change ? restoreItem(request.services, change) : Promise.resolve(item);
  });
  showChanged(request, result, {
    done: count => `已改回 ${count} 个日程：`,
    failed: count => `有 ${count} 个日程没有改回：`,
  });
}

/** Changes them as the question says. Gives those that are other ones now, as they were. */
export async function updateItems(
  request: ActionRequest,
  items: readonly AgendaItem[],
  fieldsOf = (item: AgendaItem) => askUpdate(request, item),
  isForAll = false,
): Promise<readonly AgendaItem[]> {
  request.showProgress('updateEvent');
  const result = await changeItems(request, items, async item => {
    const isSpecial = item instanceof CalendarEvent && isSpecialDay(item);
    const moved = isSpecial ? await updateSpecialDay(request, item) : null;
    if (moved) return moved;
    const fields = await fieldsOf(item);
    const { start, end, allDay, recurrence, ...others } = fields;
    const year = isSpecial ? parseInteger(fields.origin_year) : null;
    if (isSpecial && year) return setBirthYear(request, item, year);
    if (isSpecial) return updateItem(request.services, item, others, scopeAsked(request, item));
    // What is over stays as it was, also where the rule is another one.
    if ((recurrence || isForAll) && item.id.includes('__'))
      return updateItem(request.services, item, fields, 'future');
    // 所有周会改到周二 names the coming one: those that are over stay where they were.
    const isLater = item.recurrence !== null && startsWeeksLater(item, start);
    return isLater
      ? updateItem(request.services, nextDayItem(request.services, item), fields, 'future')
      : updateItem(request.services, item, fields, scopeAsked(request, item));
  });
  showChanged(request, result, {
    done: count => `已成功更新${count}个日程：`,
    failed: count => `有${count}个日程更新失败。`,
  });
  return result.changes.map(({ before }) => before);
}

function startsWeeksLater(item: AgendaItem, start: unknown): boolean {
  const [before, after] = [item.deviceStart(), readAiTime(start)];
  return before !== null && after !== null && after.daysSince(before) >= 7;
}

export const setReminder: ActionHandler = request => explainFailure('设置提醒失败：', setReminders(request));

/** 周末不用叫我起床 */
const unwanted = /不用|不要|不需要|不必|别(?!忘)|取消|关掉|去掉|删/;

async function setReminders(request: ActionRequest): Promise<void> {
  request.showProgress('setReminder');
  const items = await chooseItems(request);
  if (items.length === 0) {
    const text = unwanted.test(request.question)
      ? '没有找到会这样提醒你的日程或待办。如果响的是手机或电脑自带的闹钟，请在那里关闭。'
      : '未找到需要设置提醒的日程或待办。如需新建带提醒的日程，请告诉我日程详情。';
    return request.addAssistantText(text);
  }
  if (asksFirst(request, items)) return;
  if (request.memory.hasModel !== false) await remindOf(request, items);
  else proposeAll(request, items, '要给这些设置提醒吗？');
}

/** Gives those that ring at other times now, as they were. */
export async function remindOf(
  request: ActionRequest,
  items: readonly AgendaItem[],
): Promise<readonly AgendaItem[]> {
  request.showProgress('setReminder');
  const result = await changeItems(request, items, async item => {
    if (!item.start) throw new FormatError(`「${item.title}」还没有日期，请先说是哪一天`);
    const reminders = await askReminders(request, item);
    return changeItem(request.services, item, {
      change: stored => stored.copyWith({ reminders }),
      scope: scopeAsked(request, item),
    });
  });
  const isSilent = result.changed.every(({ reminders }) => reminders?.length === 0);
  showChanged(request, result, {
    done: count => (isSilent ? `${count} 个日程不再提醒：` : `已为 ${count} 个日程设置提醒：`),
    failed: () => '提醒设置失败，请重试。',
  });
  return result.changes.map(({ before }) => before);
}

/** Nobody looks through more before they are changed. */
const mostAtOnce = 20;
/** The meetings of a day are known. Of more, the user sees first which ones are meant. */
const mostUnseen = 3;

/** What is written at once must be what was meant. */
function asksFirst(request: ActionRequest, items: readonly AgendaItem[]): boolean {
  if (items.length > mostAtOnce && !request.intent.startDate) {
    const text = `符合的有 ${items.length} 个，请说明是哪一天的，例如“把明天的会都推迟一小时”。`;
    request.addAssistantText(text);
    return true;
  }
  if (!isOneOfSeveral(request, items)) return asksForAll(request, items);
  askWhichOne(request, items);
  return true;
}

export function askWhichOne(request: ActionRequest, items: readonly AgendaItem[]): void {
  request.addCard({ kind: 'eventCardList', text: '有几个都符合，请告诉我是哪一个。', items });
  const relatedIds = items.map(({ id }) => id);
  request.recordQueryResult(titlesOf(items), choicesTitle, { relatedIds });
}

/** Changes items whose new fields are known. What nobody looks through at a glance is shown first. */
export async function changeAsSaid(
  request: ActionRequest,
  fields: ReadonlyMap<AgendaItem, JsonObject>,
  isForAll: boolean,
): Promise<void> {
  const items = [...fields.keys()];
  if (new Set(items.map(seriesIdOf)).size > mostUnseen) return proposeChange(request, fields);
  await updateItems(request, items, async item => fields.get(item) ?? {}, isForAll);
}

/** Shows what would be changed, and waits for the user's word. */
export function proposeChange(request: ActionRequest, fields: ReadonlyMap<AgendaItem, JsonObject>): void {
  const { question, askedAt } = request;
  const items = [...fields.keys()];
  const newFields = Object.fromEntries([...fields].map(([{ id }, own]) => [id, own]));
  // 要带什么来着 is about them, too.
  const relatedIds = items.map(({ id }) => id);
  request.recordQueryResult(titlesOf(items), '待确认的修改', { relatedIds });
  request.addCard({
    kind: 'eventCardList',
    text: '是要这样改吗？确认后才会修改。',
    items,
    changes: items.flatMap(item =>
      describeChange({ before: item, after: withFields(request.services, item, fields.get(item)) }),
    ),
    change: { action: 'update', question, askedAt, newFields },
  });
}

function asksForAll(request: ActionRequest, items: readonly AgendaItem[]): boolean {
  const { question, context } = request;
  const count = new Set(items.map(seriesIdOf)).size;
  const areNamed = question.split(/[、,，和跟与]/).length >= count;
  const wereShown = context.shownLists.some(list =>
    items.every(({ id }) => list.some(item => item.id === id)),
  );
  if (count <= mostUnseen || areNamed || wereShown) return false;
  proposeAll(request, items, `符合的有 ${items.length} 个，确认后一起修改：`);
  return true;
}

function proposeAll(request: ActionRequest, items: readonly AgendaItem[], text: string): void {
  const { question, askedAt, intent } = request;
  const change = { action: intent.action, question, askedAt };
  request.addCard({ kind: 'eventCardList', text, items, change });
}

export async function askReminders(
  request: ActionRequest,
  item: AgendaItem,
): Promise<readonly EventReminder[]> {
  const { reminders } = await askAbout(request, 'extract-reminder-params', item);
  if (!Array.isArray(reminders))
    throw new FormatError('没听明白什么时候提醒，请换个说法，例如“提前10分钟提醒我”');
  return reminders.map(reminder => EventReminder.fromJson(reminder));
}

/** The fields that the question changes. */
export async function askUpdate(request: ActionRequest, item: AgendaItem): Promise<JsonObject> {
  const { event } = await askAbout(request, 'update-params', item);
  return isJsonObject(event) ? event : {};
}

async function askAbout(request: ActionRequest, skill: string, item: AgendaItem): Promise<JsonObject> {
  const answer = await request.ask(skill, { originalEvent: JSON.stringify(itemForAi(item)) });
  return isJsonObject(answer) ? answer : {};
}

/** All that is set, with the times that the user's clock shows. */
function itemForAi(item: AgendaItem): JsonObject {
  const { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition, ...fields } =
    item.toSyncMap();
  return { ...fields, ...item.toBriefMap() };
}

interface ChangeTexts {
  readonly done: (count: number) => string;
  readonly failed: (count: number) => string;
}

function showChanged(
  request: ActionRequest,
  { changed, changes, failures }: ChangedItems,
  { done, failed }: ChangeTexts,
): void {
  if (changed.length > 0) {
    const lines = changes.flatMap(describeChange);
    const isAsBefore = lines.length === 0 && changes.every(({ before, after }) => isSameItem(before, after));
    const text = isAsBefore
      ? `${titlesOf(changed)}：已经是这样了，没有改动。`
      : done(changed.length) + titlesOf(changed);
    request.addCard({
      ...{ kind: 'eventCardList', text, items: changed },
      changes: lines,
    });
  }
  if (failures.length > 0) {
    const text = failed(failures.length) + [...new Set(failures)].join('；');
    request.addCard({ kind: 'text', text });
  }
}

/** Apart from what each change writes anew. */
function isSameItem(before: AgendaItem, after: AgendaItem): boolean {
  const [old, now] = [before, after].map(item => {
    const synced = new Set(Object.keys(syncFieldsToJson(item)));
    return JSON.stringify(Object.entries(item.toSyncMap()).filter(([name]) => !synced.has(name)));
  });
  return old === now;
}

function titlesOf(items: readonly AgendaItem[]): string {
  return items.map(({ title }) => title || '（无标题）').join('、');
}
