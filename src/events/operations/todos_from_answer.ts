import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../model/todo_item.ts';

const mostTodos = 20;
const longestTitle = 80;
const structure = /```|[{}\n]|\[.*\]|\].*\[/s;

/** Reads the todos in an answer, each title once. Null for what is no list of todos. */
export function todosFromAnswer(answer: unknown): readonly TodoItem[] | null {
  if (!isJsonObject(answer) || !Array.isArray(answer.todos)) return null;
  const found = new Map<string, TodoItem>();
  for (const todo of answer.todos.filter(isJsonObject)) {
    const title = cleanTodoText(todo.title);
    const key = title.toLowerCase();
    if (title === '' || title.length > longestTitle || structure.test(title) || found.has(key)) continue;
    const start = DateTime.parse(textForm(todo.date) ?? '');
    // Midnight stands for a whole day: it is no hour that a text names.
    const due = start ? { start, end: start, allDay: start.isSameMoment(start.date) } : {};
    found.set(key, new TodoItem({ title, description: cleanTodoText(todo.description) || null, ...due }));
  }
  return [...found.values()].slice(0, mostTodos);
}

/** The text without code fences and the marks of a list. */
function cleanTodoText(value: unknown): string {
  return (textForm(value) ?? '')
    .trim()
    .replace(/^```(?:json|markdown|html)?\s*/, '')
    .replace(/\s*```$/, '')
    .trim()
    .replace(/^[-*•]+\s*/, '')
    .replace(/^\d+[.)、]\s*/, '')
    .replace(/\s+/g, ' ')
    .trim();
}
