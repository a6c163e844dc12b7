import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayText, formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { occurrenceStartOf } from '../../events/series/occurrence_ref.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { pickedDateLabel } from '../../special_days/form/special_date_captions.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { findItemById } from '../conversation/candidate_items.ts';
import type { ChangedItem } from '../conversation/conversation_memory.ts';
import { isSpecialDay } from './meant_item.ts';

const none = '无';
const longest = 40;

/** The parts of an item that can be read, in the order in which people look at them. */
const parts: readonly (readonly [string, (item: AgendaItem, now: DateTime) => string])[] = [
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

/** Describes a change, a line for each part, such as 时间：1月7日 周四 09:30 - 09:45 → 11:00 - 11:15. */
export function describeChange({ before, after }: ChangedItem, now: DateTime): readonly string[] {
  return parts.flatMap(([name, read]) => {
    const [old, next] = [read(before, now), read(after, now)].map(text => text.replace(/\s+/g, ' ')) as [
      string,
      string,
    ];
    // A single day has no repeat rule; that is no change of its series.
    if (old === next || (name === '重复' && (isSpecialDay(after) || !next))) return [];
    const [day = ''] = (name === '时间' && /^\S+ \S+ (?=\d\d:)/.exec(old)) || [];
    const to = next.startsWith(day) ? next.slice(day.length) : next;
    return `${name}：${shortened(old, next) || none} → ${shortened(to, old) || none}`;
  });
}

/** Cuts a long text to the part in which it differs from the other one. */
function shortened(text: string, other: string): string {
  if (text.length <= longest) return text;
  const same = [...text].findIndex((letter, at) => letter !== other[at]);
  const from = Math.max(0, Math.min(same < 0 ? text.length : same, text.length - longest / 2) - longest / 2);
  return (from > 0 ? '…' : '') + text.slice(from, from + longest);
}

/** The lines of several changes. Where there is more than one item, each line names its own. */
export function linesOfAll(
  changes: readonly (readonly [AgendaItem, readonly string[]])[],
): readonly string[] {
  const isOnly = changes.length === 1;
  return changes.flatMap(([{ title }, lines]) => lines.map(line => (isOnly ? line : `${title} · ${line}`)));
}

/**
 * The item with the repeat rule of its series, which a single day has lost. So a new rule can be compared: 每天 → 法定工作日.
 */
export function asOfSeries(services: Services, item: AgendaItem): AgendaItem {
  const { series } = occurrenceStartOf(item, id => findItemById(services, id));
  return item.recurrence ? item : item.copyWith({ recurrence: series?.recurrence ?? null });
}

/** Tells which days of a series a change concerns. */
export function describeDays(services: Services, item: AgendaItem, scope: SeriesScope): readonly string[] {
  const { series } = occurrenceStartOf(item, id => findItemById(services, id));
  if (!series?.recurrence || isSpecialDay(series)) return [];
  const start = item.deviceStart();
  const day = start ? dayText(start) : '下一次';
  const days = { single: `只改${day}`, future: `从${day}起，每次都改`, all: '每次都改' };
  return [days[scope]];
}

function timesOf(item: AgendaItem, { year }: DateTime): string {
  const { date } = isSpecialDay(item) && item instanceof CalendarEvent ? specialDayFieldsOf(item, year) : {};
  if (date) return pickedDateLabel(date);
  const [start, end] = [item.deviceStart(), item.deviceEnd()];
  if (!start) return '';
  const [first, last] = [dayText(start), end && !end.isSameDay(start) ? dayText(end) : ''];
  if (item.allDay) return last ? `${first} - ${last}` : first;
  return last
    ? `${first} ${formatTimeRange(start, null)} - ${last} ${formatTimeRange(end ?? start, null)}`
    : `${first} ${formatTimeRange(start, end)}`;
}
