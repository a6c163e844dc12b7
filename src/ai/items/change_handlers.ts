import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder } from '../../events/model/event_reminder.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { explainFailure } from '../dates/answer_steps.ts';
import { choicesTitle } from '../routing/rewrite_choice.ts';
import { asksToRestore } from '../routing/text_tests.ts';
import { changeItem } from './change_item.ts';
import { type ChangedItems, changeItems } from './change_items.ts';
import { chooseItems, isOneOfSeveral, scopeAsked, seriesIdOf } from './choose_items.ts';
import { isSpecialDay, nextDayItem } from './meant_item.ts';
import { readAiTime } from './read_drafts.ts';
import { restoreItem } from './restore_item.ts';
import { updateItem } from './update_item.ts';
import { updateSpecialDay } from './update_special_day.ts';

export const updateEvent: ActionHandler = async request => {
  request.showProgress('updateEvent');
  if (asksToRestore(request.question)) return restoreItems(request);
  const items = await chooseItems(request);
  if (items.length === 0) return request.addAssistantText('未找到需要更新的日程。');
  if (!asksFirst(request, items)) await updateItems(request, items);
};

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
    done: count => `已改回${count}个日程：`,
    failed: count => `有${count}个日程没有改回：`,
  });
}

/** Changes them as the question says. Gives whether any of them is another one now. */
export async function updateItems(request: ActionRequest, items: readonly AgendaItem[]): Promise<boolean> {
  request.showProgress('updateEvent');
  const result = await changeItems(request, items, async item => {
    const isSpecial = item instanceof CalendarEvent && isSpecialDay(item);
    const moved = isSpecial ? await updateSpecialDay(request, item) : null;
    if (moved) return moved;
    const fields = await askUpdate(request, item);
    const { start, end, allDay, recurrence, ...others } = fields;
    if (isSpecial) return updateItem(request.services, item, others, scopeAsked(request, item));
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
  return result.changed.length > 0;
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
  if (!asksFirst(request, items)) await remindOf(request, items);
}

/** Gives whether any of them rings at other times now. */
export async function remindOf(request: ActionRequest, items: readonly AgendaItem[]): Promise<boolean> {
  request.showProgress('setReminder');
  const result = await changeItems(request, items, async item => {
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
  return result.changed.length > 0;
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
  request.addCard({ kind: 'eventCardList', text: '有几个都符合，请告诉我是哪一个。', items });
  const relatedIds = items.map(({ id }) => id);
  request.recordQueryResult(titlesOf(items), choicesTitle, { relatedIds });
  return true;
}

function asksForAll(request: ActionRequest, items: readonly AgendaItem[]): boolean {
  const { question, askedAt, intent, context } = request;
  const count = new Set(items.map(seriesIdOf)).size;
  const areNamed = question.split(/[、,，和跟与]/).length >= count;
  const wereShown = context.shownLists.some(list =>
    items.every(({ id }) => list.some(item => item.id === id)),
  );
  if (count <= mostUnseen || areNamed || wereShown) return false;
  request.addCard({
    kind: 'eventCardList',
    text: `符合的有 ${items.length} 个，确认后一起修改：`,
    items,
    change: { action: intent.action, question, askedAt },
  });
  return true;
}

export async function askReminders(
  request: ActionRequest,
  item: AgendaItem,
): Promise<readonly EventReminder[]> {
  const { reminders } = await askAbout(request, 'extract-reminder-params', item);
  if (!Array.isArray(reminders)) throw new FormatError('没有看出何时提醒，请换个说法');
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
  { changed, failures }: ChangedItems,
  { done, failed }: ChangeTexts,
): void {
  if (changed.length > 0) {
    const text = done(changed.length) + titlesOf(changed);
    request.addCard({ kind: 'eventCardList', text, items: changed });
  }
  if (failures.length > 0) {
    const text = failed(failures.length) + [...new Set(failures)].join('；');
    request.addCard({ kind: 'text', text });
  }
}

function titlesOf(items: readonly AgendaItem[]): string {
  return items.map(({ title }) => title || '（无标题）').join('、');
}
