import { dayText, formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import type { ChangedItem } from '../conversation/conversation_memory.ts';

const none = '无';
const longest = 40;

/** What can be read of an item, in the order in which people look at it. */
const parts: readonly (readonly [string, (item: AgendaItem) => string])[] = [
  ['名称', ({ title }) => title],
  ['时间', timesOf],
  ['重复', item => (item.recurrence ? describeRecurrenceRule(item.recurrence, item) : '')],
  ['地点', ({ location }) => location ?? ''],
  ['备注', ({ description }) => description ?? ''],
  [
    '提醒',
    ({ reminders, allDay }) =>
      (reminders ?? []).map(({ trigger }) => describeReminder(trigger, allDay)).join('、'),
  ],
  ['优先级', item => (item instanceof TodoItem ? priorities[item.priority] : '')],
  ['状态', item => (item instanceof TodoItem ? (item.isCompleted ? '已完成' : '未完成') : '')],
];
const priorities = { none: '', low: '低', medium: '中', high: '高' };

/** 站会 · 时间：1月7日 周四 09:30 - 09:45 → 11:00 - 11:15, with a line for each part that is another one now. */
export function describeChange({ before, after }: ChangedItem): readonly string[] {
  // One day of a series does not stop repeating.
  const isDay = before.recurrence === null || after.recurrence === null;
  return parts.flatMap(([name, read]) => {
    const [old, now] = [read(before), read(after)].map(text => text.replace(/\s+/g, ' ').slice(0, longest));
    if (old === now || (name === '重复' && isDay && !now)) return [];
    return `${after.title} · ${name}：${old || none} → ${now || none}`;
  });
}

function timesOf(item: AgendaItem): string {
  const [start, end] = [item.deviceStart(), item.deviceEnd()];
  if (!start) return '';
  const [first, last] = [dayText(start), end && !end.isSameDay(start) ? dayText(end) : ''];
  if (item.allDay) return last ? `${first} - ${last}` : first;
  return last
    ? `${first} ${formatTimeRange(start, null)} - ${last} ${formatTimeRange(end ?? start, null)}`
    : `${first} ${formatTimeRange(start, end)}`;
}
