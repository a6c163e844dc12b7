import type { DateTime } from '../../base/time/date_time.ts';
import { TodoTag } from './todo_tag.ts';

export function defaultTodoTags(now: DateTime): readonly TodoTag[] {
  const tags = [
    { id: 'default_tag_work', name: '工作', color: 0xff2196f3 },
    { id: 'default_tag_personal', name: '个人', color: 0xff9c27b0 },
    { id: 'default_tag_family', name: '家庭', color: 0xffffb300 },
  ];
  return tags.map(
    (values, sortOrder) =>
      new TodoTag({ ...values, sortOrder, isSystem: true, createdAt: now, updatedAt: now }),
  );
}
