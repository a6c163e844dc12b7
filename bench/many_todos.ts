import type { DateTime } from '../src/base/time/date_time.ts';
import { RecurrenceRule } from '../src/calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../src/events/model/todo_item.ts';

/** 5,000 todos. Every tenth repeats and is done until yesterday, every fifth is done, and every third has no date. */
export function manyTodos(today: DateTime): readonly TodoItem[] {
  const rules = ['daily', 'weekly', 'monthly', 'yearly'] as const;
  return Array.from({ length: 5000 }, (_, number) => {
    const start = today.addDays(((number * 7919) % 400) - 200).with({ hour: 8 + (number % 12) });
    const frequency = number % 10 === 0 ? rules[(number / 10) % rules.length] : undefined;
    return new TodoItem({
      id: `todo-${number}`,
      title: `待办 ${number} 整理合同`,
      start: frequency || number % 3 > 0 ? start : null,
      recurrence: frequency ? new RecurrenceRule({ frequency }) : null,
      repeatOffsetDate: frequency ? today.addDays(-1) : null,
      isCompleted: !frequency && number % 5 === 0,
      tagIds: ['default_tag_work'],
      createdAt: start,
    });
  });
}
