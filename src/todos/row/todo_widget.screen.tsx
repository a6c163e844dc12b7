import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { TodoWidget } from './todo_widget.tsx';

const long = '把去年的发票按月份整理好并扫描成一份文件，再核对每一笔报销是否已经到账，最后把缺的几张补给财务';
const start = DateTime.wall(2027, 1, 5, 9, 5);
/**
 * Only the first of the two is done, so rows with this checklist show 1/2.
 */
const checklist = ['一月到三月', long].map((content, place) => {
  return new TodoChecklistItem({ content, isCompleted: place === 0 });
});
const samples = [
  new TodoItem({ id: 'plain', title: '买牛奶' }),
  new TodoItem({
    id: 'due',
    title: '和设计师开会',
    start,
    star: true,
    priority: 'high',
    location: '三楼会议室',
  }),
  new TodoItem({
    ...{
      id: 'all',
      title: long,
      start,
      priority: 'medium',
      description: long,
      location: '财务室',
      checklist,
    },
    recurrence: new RecurrenceRule({ frequency: 'weekly' }),
    tagIds: ['default_tag_work', 'default_tag_family'],
  }),
  new TodoItem({ id: 'done', title: '交房租', isCompleted: true, completedAt: start, checklist }),
];

interface RowsProps {
  readonly width?: number;
  readonly dense?: boolean;
  readonly isSelecting?: boolean;
}

function Rows({ width, dense = false, isSelecting = false }: RowsProps) {
  // One map for the rows of a view, made anew whenever `Rows` is rendered.
  const unfolded = new Map<string, boolean>();
  return (
    <ul style={{ width, margin: 0, padding: 8, background: 'var(--cv-surface)' }}>
      {samples.map((todo, place) => {
        const selected = isSelecting ? place % 2 === 0 : undefined;
        return <TodoWidget key={todo.id} {...{ todo, unfolded, dense, selected }} query="开会" hasHandle />;
      })}
    </ul>
  );
}

export const screen: RegisteredScreen = {
  title: '待办行',
  views: {
    列表: () => <Rows />,
    窄列: () => <Rows width={260} dense />,
    多选: () => <Rows isSelecting />,
  },
};
