import { readSpans } from '../../../../src/ai/words/named_spans.ts';
import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { parseNumberOrNumeral } from '../../../../src/calendar_core/typed_dates/numerals.ts';
import type { Question } from '../question.ts';
import { targetIn, textAboutItem, textBeforeTarget } from './change_words.ts';
import { findItems, isCalled, namesItem, namesNothing } from './find_items.ts';
import { isOverdue, overdueWords, readSentItems, type SentItem } from './sent_items.ts';

const several = /都|全|统统|所有|清空|批量|一键|这些|那些|两个|停[掉了]*$/;
const choice =
  /第(?<number>[一二三四五六七八九十\d]+)[个条项]|(?<last>最后一?[个条项])|^(?:选|按|就)*(?<plain>\d)$/;
/** Nothing is deleted before the user has seen it. */
const removal = /删|取消|不.{1,6}了$/;
/** 合同那个 need not say more. */
const pointing = /[那这][个条场项]/;
/** 取消完成买牛奶, 删掉已完成的待办 */
const undone = /取消(?:完成|标记|勾选)|(?<![没未])(?:完成|做完)的/;
const done = /已经?|完成|搞定|[好完]了|勾|标[记为]/;
/** Of more the app cannot ask which one is meant by 改到4点. */
const mostToAsk = 8;

/** Which items are meant: all that fit equally well. The app asks which one where only one can be meant. */
export function selectEvents({ text, now }: Question, { calendarData }: JsonObject): object | undefined {
  const all = readSentItems(calendarData);
  const named = textAboutItem(text);
  const isAboutOverdue = overdueWords.test(named);
  const about = named.replace(choice, '').replace('倒计时', '倒数日').replace(overdueWords, '');
  const isAboutDone = undone.test(text);
  const ofState = isAboutDone || done.test(text) ? all.filter(item => item.isDone === isAboutDone) : all;
  const isAboutPast = readSpans(about, now.date).some(({ last }) => last.isBefore(now.date));
  const open = isAboutOverdue
    ? all.filter(item => item.isTodo && isOverdue(item, now))
    : isAboutPast
      ? ofState
      : ofState.filter(item => !isOver(item, now));
  const mayBeSplit = removal.test(text) || pointing.test(text);
  const items = findItems(about, open.filter(isOfKind(about)), now, {
    isWhole: true,
    mayBeSplit,
  });
  if (choice.test(named)) {
    // 第二个 is that of the list that was shown, 明天的第一个会 that of the day. What counts as 日程, nobody knows.
    const isOfList = namesNothing(about, now);
    const chosen = chosenByNumber(named, isOfList ? open : items.toSorted(byStart));
    if (isOfList || namesItem(about, now)) return chosen && { ids: [chosen.id] };
  }
  const next = several.test(text) || isForSeveralDays(text, now) ? items : nextOfEach(items, now);
  const isClear = next.length <= mostToAsk || several.test(text) || !namesNothing(text, now);
  const [only, ...others] = next;
  // 预算评审 is not 准备预算评审材料, even if nothing else is called so.
  if (only && others.length === 0 && !mayBeSplit && !isCalled(only, about, now)) return undefined;
  return only && isClear ? { ids: next.map(({ id }) => id) } : undefined;
}

/** 周末不用叫我起床 is about both days. 下周的站会改到周三 moves one. */
function isForSeveralDays(text: string, { date }: DateTime): boolean {
  const isLong = readSpans(textBeforeTarget(text), date).some(({ first, last }) => !first.isSameDay(last));
  return isLong && readSpans(targetIn(text) ?? '', date).length === 0;
}

/** What was yesterday is only meant by its day, and not by 这周. */
function isOver({ end, isTodo }: SentItem, now: DateTime): boolean {
  return !isTodo && end !== null && end.epochDay < now.epochDay;
}

/** 明天的日程 are no todos. */
function isOfKind(text: string): (item: SentItem) => boolean {
  const [todos, events] = [/待办|任务/.test(text), /日程|会议|行程/.test(text)];
  return ({ isTodo }) => todos === events || isTodo === todos;
}

function byStart(a: SentItem, b: SentItem): number {
  return (a.start?.instant ?? 0) - (b.start?.instant ?? 0);
}

/** 第二个, 最后一条: of what was shown, in that order. */
export function chosenByNumber<Item>(text: string, items: readonly Item[]): Item | undefined {
  const { number, last, plain } = choice.exec(text)?.groups ?? {};
  if (last) return items.at(-1);
  const place = parseNumberOrNumeral(number ?? plain ?? '');
  return place ? items[place - 1] : undefined;
}

/** Of the days of a series the next one, else the last. */
function nextOfEach(items: readonly SentItem[], now: DateTime): readonly SentItem[] {
  const series = new Map<string, SentItem[]>();
  for (const item of items) {
    const [id = ''] = item.id.split('__');
    series.set(id, [...(series.get(id) ?? []), item]);
  }
  return [...series.values()].flatMap(
    days => days.find(({ end }) => end && !end.isBefore(now)) ?? days.at(-1) ?? [],
  );
}
