import type { JsonObject } from '../../../base/text/json_object.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { readAskedTime } from '../../understanding/asked_time.ts';
import { isOfKind, matchName, nameAskedFor, overdueWords } from '../../understanding/item_names.ts';
import { readSpans, type Span } from '../../words/named_spans.ts';
import { withoutSpans } from '../../words/without_spans.ts';
import { isOverdue, readSentItems, type SentItem } from '../items/sent_items.ts';
import type { Question } from '../question.ts';

type Test = (item: SentItem, now: DateTime) => boolean;

/** States of an item that a question may ask for. */
const states: readonly (readonly [RegExp, Test])[] = [
  [overdueWords, isOverdue],
  [/(?<![没未])(?:做完|完成|办完|搞定)(?:了|的)/, ({ isDone }) => isDone],
  [/高优先级|优先级高|重要|紧急/, ({ priority, isDone }) => !isDone && priority === 'high'],
  [/没有?日期|没定|没安排时间/, ({ start }) => start === null],
];
const stateWords =
  /逾期|过期|拖着|超时|[还没未]*(?:做完|完成|办完|搞定)|高优先级|优先级高|重要|紧急|到期|截止|没有?日期|没定|没安排时间|几点钟?|什么时候|怎么|比?较好|在?哪[里儿]?|下一?个/g;

/** Answers with a line for each item that fits the question, or with an empty one. */
export function querySchedule({ text, now }: Question, { calendarData, todoData }: JsonObject): string {
  const isAboutTodos = /待办|任务/.test(text) && !/日程|安排|行程/.test(text);
  const events = isAboutTodos ? [] : readSentItems(calendarData);
  // A repeating todo is in both lists: in one by its day, in the other as a whole.
  const known = new Set(events.flatMap(({ id }) => [id, id.split('__')[0]]));
  const all = [...events, ...readSentItems(todoData).filter(({ id }) => !known.has(id))];
  const [, hasState = ({ isDone }: SentItem) => !isDone] = states.find(([words]) => words.test(text)) ?? [];
  const isToCome = /还[有剩]/.test(text);
  const open = all.filter(item => hasState(item, now) && !(isToCome && isEventOver(item, now)));
  const items = itemsAsked(text.replace(stateWords, ''), open, now);
  return items.map(({ id }) => `${JSON.stringify({ id })}\n`).join('') || '\n';
}

/** The items of the days and the time that are named. With a name, only those that fit it best. */
function itemsAsked(text: string, all: readonly SentItem[], now: DateTime): readonly SentItem[] {
  const days = readSpans(text, now.date);
  const time = readAskedTime(text, now);
  const items = all.filter(item => isOnDays(item, days) && time.fits(item.start, item.allDay));
  const words = withoutSpans(text, [...days, ...time.spans], '\n');
  const ofKind = /会(?![员计不])/.test(words)
    ? items.filter(item => !item.isTodo && isOfKind(item, '会'))
    : items;
  if (nameAskedFor(words) === '') return ofKind;
  const said = items.map(item => matchName(words, item.name)?.said ?? 0);
  const most = Math.max(2, ...said);
  return items.filter((_, at) => said[at] === most);
}

function isOnDays({ start, end }: SentItem, days: readonly Span[]): boolean {
  if (days.length === 0) return true;
  const [first, last] = [start?.epochDay, (end ?? start)?.epochDay];
  return days.some(span => first && last && first <= span.last.epochDay && last >= span.first.epochDay);
}

/** Whether an event is over today. A todo of this morning is still to be done. */
function isEventOver({ end, allDay, isTodo }: SentItem, now: DateTime): boolean {
  return !isTodo && !allDay && (end?.isBefore(now) ?? false);
}
