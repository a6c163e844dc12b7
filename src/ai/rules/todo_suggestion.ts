import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { clockText, dayText } from '../../calendar_core/days/date_texts.ts';
import type { Question } from './question.ts';
import { sentObjects } from './sent_data.ts';

const mostTodos = 5;
/**
 * The position is the rank, so the order matters. A priority not listed here ranks after low.
 */
const priorities = ['high', 'medium', 'low'];
const priorityTexts: Readonly<Record<string, string>> = { high: '优先级高', medium: '优先级中' };

interface OpenTodo {
  readonly title: string;
  readonly due: DateTime | null;
  readonly priority: string;
}

/** Suggests what to do first: what is late or due soon, then what matters most. */
export function describeTodoSuggestion(
  { now }: Question,
  { todoData, calendarData }: JsonObject,
): string | undefined {
  const todos = sentObjects(todoData)
    .filter(todo => todo.is_completed !== true)
    .map(todo => ({
      title: String(todo.title ?? ''),
      due: DateTime.parse(String(todo.due_date ?? '')),
      priority: String(todo.priority ?? ''),
    }));
  if (todos.length === 0) return undefined;
  const chosen = todos.sort((a, b) => compareNumbers(rankOf(a, now), rankOf(b, now))).slice(0, mostTodos);
  const lines = chosen.map((todo, index) => {
    const reasons = [dueText(todo, now), priorityTexts[todo.priority]].filter(Boolean).join('，');
    return `${index + 1}. **${todo.title}**${reasons && `：${reasons}`}`;
  });
  return [`${nextAppointment(sentObjects(calendarData), now)}建议按这个顺序推进：`, '', ...lines].join('\n');
}

function rankOf({ due, priority }: OpenTodo, now: DateTime): readonly number[] {
  const daysLeft = due ? due.daysSince(now) : 99;
  const rank = priorities.indexOf(priority);
  // From three days ahead on, the priority counts more than the day.
  return [Math.min(Math.max(daysLeft, -1), 3), rank < 0 ? priorities.length : rank, daysLeft];
}

/**
 * The first place where the two differ decides. Both lists must have the same length.
 */
function compareNumbers(a: readonly number[], b: readonly number[]): number {
  const index = a.findIndex((number, at) => number !== b[at]);
  return index < 0 ? 0 : (a[index] ?? 0) - (b[index] ?? 0);
}

function dueText({ due }: OpenTodo, now: DateTime): string {
  if (!due) return '';
  const days = due.daysSince(now);
  if (days < 0) return `已逾期 ${-days} 天`;
  return days === 0 ? '今天到期' : days === 1 ? '明天到期' : `${dayText(due)}到期`;
}

/** Tells how much time there is before the next appointment. */
function nextAppointment(items: readonly JsonObject[], now: DateTime): string {
  const starts = items.flatMap(({ title, start, allDay, type }) => {
    const time = DateTime.parse(String(start ?? ''));
    const isToCome = time?.isSameDay(now) && time.isAfter(now) && allDay !== true && type !== 'todo';
    return time && isToCome ? [{ time, title: String(title ?? '') }] : [];
  });
  const [next] = starts.sort((a, b) => a.time.reading - b.time.reading);
  return next ? `${clockText(next.time)} 有「${next.title}」，在那之前` : '';
}
