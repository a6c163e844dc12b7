import { minuteOfDay } from '../../../../src/ai/schedule/plan_times.ts';
import { readSpans, type Span } from '../../../../src/ai/words/named_spans.ts';
import { readSaidDates, type SaidDates } from '../../../../src/ai/words/said_dates.ts';
import { withoutSpans } from '../../../../src/ai/words/without_spans.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { isInPartOfDay } from '../../../../src/calendar_core/typed_dates/parts_of_day.ts';
import { textAboutItem } from './change_words.ts';
import type { SentItem } from './sent_items.ts';

/** What stands around the name of an item. */
const otherWords = new RegExp(
  [
    '把|将|给|的|[那这](?:[个条场项]|天)?|它们?|刚[才刚]?|我们?|你|他|她|请|帮|麻烦|一下|一个|有些?|没有?|还|都|是|在|和|跟|与|到|了|过|吗|呢|吧|呀|啊',
    '删掉?|删除|取消|去掉|关掉|清空|划掉|撤掉|推迟|提前|延后|不想?[去开用要上做参陪]加?|不|先?停[掉了]*$|别|全部?|所有|从|起|统统|批量|一键|安排|日程|行程|待办|任务|事项|事情?|活动|计划',
    '一共|总共|剩下?|几个|[空腾留]出来?|几?次|什么时候|什么|啥时候|啥|哪些|哪个|哪天|哪里|哪|几点|几号|多少|怎么|查|找|看看?|列出?|显示|告诉|来着|约|预约|相关|关于|有关',
    '每[天日次周]|排(?=[了满好在到])|以后|往后|[做写弄办][完好]|再|[完好]了|截止|时间|日期|开始|结束|忙不忙|忙|要|[叫喊]我|通知|准时|到点|就行|就好|可以|提醒|闹钟|设置|设|加|添|改|换|已经?|完成|提交|处理|搞定|标记?|勾|成|为|做|[,，。!！?？、:：;；\\s]',
  ].join('|'),
  'g',
);
const anyItem = /安排|日程|行程|待办|任务|提醒|闹钟|事|活动|计划|它|[那这][个条场项]|都|全|忙|什么|啥/;
/** Any of them may be called a meeting. */
const meeting = /^(?:开?会议?|例会|开)$/;
const meetingTitle = /(?:会议?|评审|讨论|沟通|复盘|汇报|对齐|面谈|彩排|联排|工作坊|培训)[^一-龥]*$/;

const leastScore = 0.5;
/** What is longer was pasted, and would take its time. */
const longestName = 40;

interface Search {
  /** Nothing was said that the item does not have: 和老李吃饭 is not 和老王吃饭. */
  readonly isWhole?: boolean;
  /** 季度复盘 for 整理季度目标复盘文档 */
  readonly mayBeSplit?: boolean;
}

/** 三点前 and 三点以后 are no moment. 三点前端评审 is one. */
const sideOfTime = /(?<=点(?:半|\d{1,2}分?)?钟?|:\d\d)(?:之|以)?(?<side>[前后])(?![端台期天勤])/;

/** Those that fit equally well, in their order. */
export function findItems(
  asked: string,
  all: readonly SentItem[],
  now: DateTime,
  { isWhole = false, mayBeSplit = !isWhole }: Search = {},
): readonly SentItem[] {
  const side = sideOfTime.exec(asked)?.groups?.side;
  const text = asked.replace(sideOfTime, '');
  // The day in 整理本月账单 is part of the title.
  const quoted = all.filter(
    ({ name }) => name.length > 3 && /\d|[年月周天日]/.test(name) && text.includes(name),
  );
  if (quoted.length > 0) return quoted;
  const spans = readSpans(text, now.date);
  const said = readSaidDates(text, now);
  const timeWords = said.spans
    .map(({ start, end }) => text.slice(start, end))
    .filter(words => /[点:早晨晚夜午]/.test(words))
    .join('');
  const atTime = all.filter(item => isOnDays(item, spans) && isAtTime(item, timeWords, said, side));
  // 下午的会 is that of today.
  const today = timeWords && spans.length === 0 ? atTime.filter(({ start }) => start?.isSameDay(now)) : [];
  const names = namesIn(withoutSpans(text, [...spans, ...said.spans], ' '));
  const areMeetings = names.length > 0 && names.every(name => meeting.test(name));
  const items = (today.length > 0 ? today : atTime).filter(({ isTodo }) => !(isTodo && areMeetings));
  // 把国庆假期改到下周 is about no item at all.
  if (names.length === 0) return !isWhole || spans.length === 0 || anyItem.test(text) ? items : [];
  for (const wordsOf of [(item: SentItem) => item.name, (item: SentItem) => item.words]) {
    const scores = items.map(item => scoreOf(names, wordsOf(item)));
    const best = Math.max(...scores);
    // 交房租和写周报 are two.
    const each = names.map(name =>
      calledSo(
        bestFor(name, items, wordsOf).filter(item => mayBeSplit || !areSplit([name], wordsOf(item))),
        name,
        now,
      ),
    );
    const areAll = names.every((name, at) => name.length > 1 && each[at]?.length);
    if (best < 1 && areAll) return [...new Set(each.flat())];
    if (best < leastScore) continue;
    const found = items.filter(
      (item, at) =>
        scores[at] === best &&
        !(isWhole && lacks(wordsOf(item), names)) &&
        (mayBeSplit || !areSplit(names, wordsOf(item))),
    );
    if (found.length > 0) return isWhole ? calledSo(found, names.join(' '), now) : found;
  }
  return [];
}

/** 工作坊 is 续约工作坊, and not 打印工作坊签到表. 客户彩排 is 客户演示彩排. */
function bestFor(
  name: string,
  items: readonly SentItem[],
  wordsOf: (item: SentItem) => string,
): readonly SentItem[] {
  const holding = items.filter(item => commonLength(name, wordsOf(item)) === name.length);
  const scores = holding.map(item => scoreOf([name], wordsOf(item)));
  return holding.filter((_, at) => scores[at] === Math.max(...scores));
}

function namesIn(text: string): readonly string[] {
  return text.replace(otherWords, ' ').split(' ').filter(Boolean);
}

/** 把它改到周六, 再推迟半小时 */
export function namesNothing(text: string, now: DateTime): boolean {
  const about = textAboutItem(text);
  return readSpans(about, now.date).length === 0 && namesIn(about).length === 0;
}

function isOnDays({ start, end }: SentItem, days: readonly Span[]): boolean {
  if (days.length === 0) return true;
  const [first, last] = [start?.epochDay, (end ?? start)?.epochDay];
  return days.some(span => first && last && first <= span.last.epochDay && last >= span.first.epochDay);
}

/** Not 明天的日程, which may be any. */
export function namesItem(text: string, now: DateTime): boolean {
  return namesWithoutDays(text, now).length > 0;
}

function namesWithoutDays(text: string, now: DateTime): readonly string[] {
  return namesIn(withoutSpans(text, [...readSpans(text, now.date), ...readSaidDates(text, now).spans], ' '));
}

/** Whether the text says what the item is, not only what it is about: that stands at the end of its title or before 与. */
export function isCalled({ name: title }: SentItem, text: string, now: DateTime): boolean {
  const name = namesWithoutDays(text, now).at(-1);
  if (!name || meeting.test(name) || text.includes(title)) return true;
  return [name.replace(/会议?$/, ''), name.slice(0, -1)].some(part => {
    const tail = part.slice(-2);
    const rest = title.split(tail).slice(1);
    return (
      tail !== '' &&
      rest.some(after => /^(?:会议?|训练|练习|活动|打卡|课)?(?:$|[^一-龥、]|[与并及])/.test(after))
    );
  });
}

/** 客户彩排 is 客户演示彩排 rather than 整理客户彩排后的问题. */
function calledSo(items: readonly SentItem[], name: string, now: DateTime): readonly SentItem[] {
  const called = items.filter(item => isCalled(item, name, now));
  return called.length > 0 ? called : items;
}

/** 下午的会, 3点的会. */
function isAtTime(
  { start, allDay }: SentItem,
  words: string,
  said: SaidDates,
  side: string | undefined,
): boolean {
  if (words === '') return true;
  if (!start || allDay) return false;
  if (!/[点:\d]/.test(words)) return isInPartOfDay(start, words);
  const distance = said.start ? minuteOfDay(start) - minuteOfDay(said.start) : Number.NaN;
  return side ? (side === '前' ? distance < 0 : distance >= 0) : distance === 0;
}

/**
 * How much of the names stands in the words, from 0 to 1. What a title ends with says what it is: 客户演示彩排 is a 彩排,
 * and 发送彩排链接 is not.
 */
function scoreOf(names: readonly string[], words: string): number {
  const shares = names.map(name =>
    meeting.test(name) ? (meetingTitle.test(words) ? name.length : 0) : commonLength(name, words),
  );
  const share = shares.reduce((sum, each) => sum + each, 0) / names.join('').length;
  const last = names.at(-1) ?? '';
  const isHead = !meeting.test(last) && words.replace(/会议?$/, '').endsWith(last.replace(/会议?$/, ''));
  return share + (words === names.join('') ? 0.2 : isHead ? 0.1 : 0);
}

/** 牛奶买 is the same as 买牛奶. */
function lacks(words: string, names: readonly string[]): boolean {
  const said = names.filter(name => !meeting.test(name)).map(name => name.replace(/会议?$/, ''));
  return [...said.join('')].some(character => !words.includes(character));
}

/** In pieces, of which the last does not say what the item is, as 评审 does for 述职报告评审. */
function areSplit(names: readonly string[], words: string): boolean {
  return names.some(name => {
    const isWhole = [name, name.slice(1), name.slice(0, -1)].some(part => part && words.includes(part));
    return !isWhole && !meeting.test(name) && !words.endsWith(name.replace(/会议?$/, '').slice(-2));
  });
}

/** How many characters of the name stand in the words, in pieces: one alone of a longer name is chance. */
export function commonLength(name: string, words: string): number {
  if (name.length > longestName) return 0;
  if (words.includes(name)) return name.length;
  for (let length = name.length - 1; length > 1; length--) {
    for (let at = 0; at + length <= name.length; at++) {
      if (!words.includes(name.slice(at, at + length))) continue;
      const others = [name.slice(0, at), name.slice(at + length)].filter(part => part.length > 1);
      return others.reduce((sum, part) => sum + commonLength(part, words), length);
    }
  }
  return 0;
}
