import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { type TodoFields, TodoItem } from '../../events/model/todo_item.ts';
import { seriesContext } from '../../events/series/fixtures/series.ts';
import { mergeTodo } from './merge_todo.ts';

type Changes = Partial<TodoFields>;

const monday = DateTime.wall(2025, 6, 16, 9);
const day = (days: number) => monday.addDays(days);
const list = (...contents: string[]) =>
  contents.map(text => new TodoChecklistItem({ content: text.slice(1), isCompleted: text.startsWith('✓') }));

const previous = new TodoItem({
  ...{ id: 'run', remoteId: '7', title: '跑步', start: monday, end: monday, listId: 'home' },
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
  ...{ exDates: [day(1)], repeatOffsetDate: day(2), checklist: list('○热身', '○拉伸') },
});

/** Changes made here, changes made elsewhere, and what becomes of both. */
const cases: readonly [string, Changes, Changes, Changes][] = [
  [
    'texts',
    { title: '慢跑' },
    { title: '快走', description: '绕湖' },
    { title: '慢跑', description: '绕湖' },
  ],
  ['times', { end: day(1) }, { start: day(3), end: day(3) }, { start: monday, end: day(1) }],
  ['both ticked', { repeatOffsetDate: day(3) }, { repeatOffsetDate: day(5) }, { repeatOffsetDate: day(5) }],
  ['opened here', { repeatOffsetDate: day(0) }, { title: '快走' }, { repeatOffsetDate: day(0) }],
  ['opened there', { title: '慢跑' }, { repeatOffsetDate: null }, { repeatOffsetDate: null }],
  ['days', { exDates: [day(1), day(4)] }, { exDates: [day(6)] }, { exDates: [day(6).date, day(4).date] }],
  [
    'sub-tasks',
    { checklist: list('✓热身', '○拉伸', '○喝水') },
    { checklist: list('○洗澡', '○热身') },
    { checklist: list('○洗澡', '✓热身', '○喝水') },
  ],
];

test('what was done on both devices holds', () => {
  for (const [name, mine, theirs, result] of cases) {
    const merged = mergeTodo(seriesContext.expander, {
      mine: previous.copyWith(mine),
      theirs: previous.copyWith(theirs),
      previous,
    });
    expect([name, merged]).toEqual([name, expect.objectContaining({ ...result, remoteId: '7' })]);
  }
});
