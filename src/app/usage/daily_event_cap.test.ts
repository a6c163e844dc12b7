import { expect, test } from 'vitest';
import { DailyEventCap, dailyCapKey } from './daily_event_cap.ts';

test.each<[name: string, texts: Readonly<Record<string, string>>, today: number]>([
  ['create_event', {}, 20],
  ['update_note', {}, 1],
  ['client_action', { action: 'action_todo_complete', priority: 'high' }, 20],
  ['switch_calendar_view', { view: 'week' }, 1],
  ['sync_fail_invalid', { type: 'todo' }, 1],
  ['client_action', { action: 'action_search_open' }, 30],
  ['export_todo', {}, 30],
])('of 30 times %s with %o in a day, so many are reported', (name, texts, today) => {
  const cap = new DailyEventCap();
  const key = dailyCapKey(name, texts);
  const reported = (day: string) =>
    Array.from({ length: 30 }, () => key === null || cap.reserve(key, day)).filter(Boolean).length;
  expect([reported('2025-06-18'), reported('2025-06-19')]).toEqual([today, today]);
});
