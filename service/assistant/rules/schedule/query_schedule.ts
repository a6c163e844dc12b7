import type { JsonObject } from '../../../../src/base/text/json_object.ts';
import type { DateTime } from '../../../../src/base/time/date_time.ts';
import { findItems } from '../items/find_items.ts';
import { isOverdue, overdueWords, readSentItems, type SentItem } from '../items/sent_items.ts';
import type { Question } from '../question.ts';

type Test = (item: SentItem, now: DateTime) => boolean;

/** What a question asks of the state of an item. */
const states: readonly (readonly [RegExp, Test])[] = [
  [overdueWords, isOverdue],
  [/(?<![没未])(?:做完|完成|办完|搞定)(?:了|的)/, ({ isDone }) => isDone],
  [/高优先级|优先级高|重要|紧急/, ({ priority, isDone }) => !isDone && priority === 'high'],
  [/没有?日期|没定|没安排时间/, ({ start }) => start === null],
];
const stateWords =
  /逾期|过期|拖着|超时|[还没未]*(?:做完|完成|办完|搞定)|高优先级|优先级高|重要|紧急|到期|截止|没有?日期|没定|没安排时间/g;

/** A line for each item that answers the question, or an empty one. */
export function querySchedule({ text, now }: Question, { calendarData, todoData }: JsonObject): string {
  const isAboutTodos = /待办|任务/.test(text) && !/日程|安排|行程/.test(text);
  const events = isAboutTodos ? [] : readSentItems(calendarData);
  // A repeating todo is in both lists: in one by its day, in the other as a whole.
  const known = new Set(events.flatMap(({ id }) => [id, id.split('__')[0]]));
  const all = [...events, ...readSentItems(todoData).filter(({ id }) => !known.has(id))];
  const [, hasState = ({ isDone }: SentItem) => !isDone] = states.find(([words]) => words.test(text)) ?? [];
  const isToCome = /还[有剩]/.test(text);
  const open = all.filter(item => hasState(item, now) && !(isToCome && isEventOver(item, now)));
  const items = findItems(text.replace(stateWords, ''), open, now);
  return items.map(({ id }) => `${JSON.stringify({ id })}\n`).join('') || '\n';
}

/** A todo of this morning is still to be done. */
function isEventOver({ end, allDay, isTodo }: SentItem, now: DateTime): boolean {
  return !isTodo && !allDay && (end?.isBefore(now) ?? false);
}
