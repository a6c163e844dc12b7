import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { microsPerHour, microsPerMinute } from '../../../../src/base/time/duration.ts';
import { firstDayOfWeek } from '../../../../src/calendar_core/days/weeks.ts';
import { isInPartOfDay } from '../../../../src/calendar_core/typed_dates/parts_of_day.ts';
import { countOf, moveBy, someCount } from '../named_spans.ts';
import { corrected, meantText, type Question } from '../question.ts';
import { sentObject } from '../sent_data.ts';
import { withoutSpans } from '../without_spans.ts';
import { beforeChoice, targetIn } from './change_words.ts';
import { readSaidDates, type SaidDates, timeText } from './said_dates.ts';
import { readReminders, withoutReminders } from './said_reminders.ts';
import { readSentItem, type SentItem } from './sent_items.ts';

type Change = (question: Question, item: SentItem) => JsonObject | undefined;

/** The changed fields of an item. They are stored at once: what is not understood whole changes nothing. */
export function updateParams(asked: Question, { originalEvent }: JsonObject): object | undefined {
  const item = readSentItem(sentObject(originalEvent));
  const question = beforeChoice(asked);
  const { change = question.typed, reminder } = withReminder.exec(question.typed)?.groups ?? {};
  // 取消，改成周日
  const pieces = change
    .replace(/取消了?[,，](?=[改换挪])/, '')
    .split(nextChange)
    .map(piece => changeIn({ ...question, typed: piece }, item));
  const fields = pieces.flatMap(piece => Object.keys(piece ?? {}));
  const isUnderstood = pieces.every(Boolean) && new Set(fields).size === fields.length;
  const event: JsonObject = Object.assign({}, ...pieces);
  if (!isUnderstood || reminder === undefined) return isUnderstood ? { event } : undefined;
  const changed = readSentItem({ ...sentObject(originalEvent), ...event });
  const reminders = readReminders(meantText(reminder), changed)?.map(each => each.toJson());
  return reminders && { event: { ...event, reminders } };
}

/** 改到下午4点，提前半小时提醒我 */
const withReminder =
  /^(?<change>.*[^,，;；\s并且再])[,，;；\s并且再]*(?<reminder>(?:提前|准时|到点).*(?:提醒|[叫喊]我|通知).*)$/;

/** 提前半小时，地点改到3楼 */
const nextChange =
  /[,，;；](?=[^,，;；]*(?:[改换挪]|地[点址]在|设[为成]|推迟|提前(?!.*(?:提醒|通知|叫我))|延[后长]))/;

function changeIn(question: Question, item: SentItem): JsonObject | undefined {
  const text = withoutReminders(meantText(question.typed));
  for (const change of changes) {
    const event = change({ ...question, text }, item);
    if (event) return event;
  }
  return undefined;
}

const changes: readonly Change[] = [
  changePriority,
  changeWords,
  moveByStep,
  changeLength,
  // 推迟一天好了 does not say that it is done.
  changeCompletion,
  moveToTime,
];

function changeCompletion({ text }: Question, { isTodo }: SentItem): JsonObject | undefined {
  if (!isTodo || targetIn(text)) return undefined;
  if (/取消(?:完成|标记|勾选)|没有?(?:做|完成)|未完成/.test(text)) return { is_completed: false };
  if (/[不没别]/.test(text)) return undefined;
  const isDone =
    /完成|搞定|打勾|勾[掉上选]|已经?.*了|[好完过]了|[交买还付寄拿取办做写洗修订发读看学背带装印]了/.test(
      text,
    );
  return isDone ? { is_completed: true } : undefined;
}

const priorities: readonly (readonly [RegExp, string])[] = [
  [/优先级.{0,4}高|高优先级|[设标改][为成置]?(?:很|最)?(?:重要|紧急)/, 'high'],
  [/优先级.{0,4}中|中优先级/, 'medium'],
  [/优先级.{0,4}低|低优先级/, 'low'],
  [/(?:取消|去掉|不要|清除).{0,3}优先级|优先级.{0,4}无|无优先级/, 'none'],
];

function changePriority({ text }: Question, { isTodo }: SentItem): JsonObject | undefined {
  const [, priority] = priorities.find(([words]) => words.test(text)) ?? [];
  return priority && isTodo ? { priority } : undefined;
}

const place = /(?:改|换|挪|移)[到在成为](?<words>[^,，]*(?:[室楼厅馆店]|中心|大厦)[a-z\d]{0,4})$/i;
const to = '(?:改[到成为在]|换[到成为]|[设写]成|叫做?|为|[:：是])';
const wordFields: readonly (readonly [string, RegExp])[] = [
  ['location', new RegExp(`(?:地[点址]|会议室)的?\\s*(?:${to}|在)\\s*(?<words>.+)$`)],
  ['description', new RegExp(`(?:备注|描述|说明)\\s*(?:${to}|[,，]|一下)?\\s*(?<words>.+)$`)],
  ['title', new RegExp(`(?:标题|名字|名称|名)\\s*${to}\\s*(?<words>.+)$|重命名[为成]?\\s*(?<name>.+)$`)],
];
const polite = /[吧呀啊哦。!！~\s]+$/;

function changeWords({ typed, now }: Question, { title }: SentItem): JsonObject | undefined {
  const text = corrected(typed).replace(polite, '');
  for (const [field, pattern] of wordFields) {
    const { words, name } = pattern.exec(text)?.groups ?? {};
    const value = words ?? name;
    if (value) return { [field]: value };
  }
  const location = place.exec(text)?.groups?.words;
  if (location) return { location };
  // 把聚餐改成火锅
  const { before = '', after = '' } =
    /(?<before>[^把将的]+)[改换][成为](?<after>.+)$/.exec(text)?.groups ?? {};
  const isTitle = before !== '' && title.includes(before) && !readSaidDates(after, now).start;
  return isTitle && !/^\d|全天|小时|分钟/.test(after) ? { title: title.replace(before, after) } : undefined;
}

const amount = `${someCount}个?(?<more>半)?(?<unit>分钟|小时|钟头|刻钟|天|日|周|星期|礼拜|月)(?<half>半)?`;
const steps = new RegExp(
  `(?:(?<earlier>提前|往前[推挪移]?|前移|(?<!明)早)|推迟|延[后迟期]|顺延|往后[推挪移延]?|[推后]后|(?<![今明当])晚)了?${amount}(?<rest>.*)$`,
);

/** 推迟半小时, 提前一天 */
function moveByStep({ text }: Question, { start }: SentItem): JsonObject | undefined {
  const groups = steps.exec(text)?.groups;
  // 推迟一小时20分钟 is no hour, and 推迟半小时到4点 says two things.
  if (!groups || !start || groups.count === '几' || !besideTime.test(groups.rest ?? '')) return undefined;
  const direction = groups.earlier ? -1 : 1;
  const minutes = minutesOf(groups);
  if (minutes) return { start: timeText(start.add(minutes * direction * microsPerMinute)) };
  const unit = groups.unit === '月' ? '个月' : groups.unit;
  const { hour, minute } = start;
  const day = moveBy(start, { ...groups, unit }, direction);
  return day ? { start: timeText(day.with({ hour, minute })) } : undefined;
}

function minutesOf({
  count = '',
  more,
  half,
  unit = '',
}: Readonly<Record<string, string | undefined>>): number {
  const each = { 分钟: 1, 刻钟: 15, 小时: 60, 钟头: 60 }[unit] ?? 0;
  return (count === '半' ? 0.5 : countOf(count) + (more || half ? 0.5 : 0)) * each;
}

const lengths = new RegExp(
  `(?:(?<longer>延长)|(?<shorter>缩短)|(?:时长|长度)?(?:改|设|调)[成为到])了?${amount}$`,
);

function changeLength({ text }: Question, { start, end, allDay }: SentItem): JsonObject | undefined {
  const groups = lengths.exec(text.replace(polite, ''))?.groups;
  const minutes = groups && groups.count !== '几' && minutesOf(groups);
  if (!minutes || !start || !end || allDay) return undefined;
  const from = groups.longer || groups.shorter ? end : start;
  const changed = from.add(minutes * (groups.shorter ? -1 : 1) * microsPerMinute);
  return changed.isAfter(start) ? { end: timeText(changed) } : undefined;
}

/** What may stand beside the new time. */
const besideTime =
  /^(?:[\s,.。!的]|[吧呀呗哈哦啊啦嘛]|可以|就行|好了|谢谢|开始|举行|进行|再?[开去做交办写弄看]|那天|左右|全天|同[一样]的?时间|老时间)*$/;

/** 改到周五, 十点吧 */
function moveToTime({ text, now }: Question, item: SentItem): JsonObject | undefined {
  const target = targetIn(text) ?? text.replace(/^(?:那|就|改|换|到|还是)+/, '');
  const said = readSaidDates(target, now);
  if (!besideTime.test(withoutSpans(target, said.spans))) return undefined;
  const { start, end, allDay, fields, recurrence } = said;
  if (!start || !end) return /全天/.test(target) ? { allDay: true } : undefined;
  if (recurrence) return { recurrence: recurrence.toJson() };
  // 下午4点到3点 is no night.
  if (start.hour < 18 && !end.isSameDay(start) && end.since(start) < 24 * microsPerHour && !allDay)
    return undefined;
  const isEarlier = text.includes('提前');
  const day = fields.has('day')
    ? dayMeant(target, said, { item, now, isEarlier })
    : (item.start ?? start).date;
  if (allDay) {
    const last = start.isSameDay(end) ? null : end;
    // Of 下周 nobody knows which day.
    const isUnclear = last && !(item.allDay && fields.has('length'));
    return isUnclear ? undefined : moveToDay(day, last, item);
  }

  const moved = day.with(timeMeant(target, said, item));
  const isLonger = fields.has('length') || item.allDay;
  return {
    start: timeText(moved),
    ...(isLonger && { end: timeText(moved.add(end.since(start))) }),
    ...(item.allDay && { allDay: false }),
  };
}

/** At the time that it has. */
function moveToDay(day: DateTime, last: DateTime | null, { start, allDay }: SentItem): JsonObject {
  const { hour, minute } = start && !allDay ? start : { hour: 0, minute: 0 };
  return {
    start: timeText(day.with({ hour, minute })),
    ...(last && { end: timeText(last) }),
    ...(!start && { allDay: true }),
  };
}

interface MoveContext {
  readonly item: SentItem;
  readonly now: DateTime;
  readonly isEarlier: boolean;
}

/** 周三 is that of the week in which the item is, unless that is over. */
function dayMeant(
  target: string,
  { start, spans }: SaidDates,
  { item, now, isEarlier }: MoveContext,
): DateTime {
  const date = (start ?? now).date;
  const words = spans.find(({ fields }) => fields.includes('day'));
  if (!item.start || !words || !/^(?:周|星期|礼拜)/.test(target.slice(words.start))) return date;
  const inWeek = firstDayOfWeek(item.start.date, 1).addDays(date.weekday - 1);
  if (isEarlier && inWeek.isAfter(item.start)) return inWeek.addDays(-7);
  return inWeek.isBefore(now.date) ? date : inWeek;
}

/** 周六上午 leaves 9点半 as it is. 6点半 is in the morning for a run at 7, and 8点 in the evening for a dinner. */
function timeMeant(target: string, { start, isBareHour }: SaidDates, { start: before, allDay }: SentItem) {
  const { hour, minute } = start ?? { hour: 0, minute: 0 };
  if (!before || allDay) return { hour, minute };
  const isPartOfDay = !/[点:\d]/.test(target.replace(/\d+[号日月]/g, ''));
  if (isPartOfDay && isInPartOfDay(before, target)) return { hour: before.hour, minute: before.minute };
  const morning = hour % 12;
  if (!isBareHour) return { hour, minute };
  if (before.hour < 9 && morning > 3) return { hour: morning, minute };
  return { hour: before.hour > 17 && morning > 4 ? morning + 12 : hour, minute };
}
