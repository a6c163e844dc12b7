import type { DateTime } from '../../base/time/date_time.ts';
import { TodoTag } from './todo_tag.ts';

const starters = [
  { id: 'default_tag_work', name: '工作', color: 0xff2196f3 },
  { id: 'default_tag_personal', name: '个人', color: 0xff9c27b0 },
  { id: 'default_tag_family', name: '家庭', color: 0xffffb300 },
].map((values, sortOrder) => ({ ...values, sortOrder }));

export function defaultTodoTags(now: DateTime): readonly TodoTag[] {
  return starters.map(values => new TodoTag({ ...values, isSystem: true, createdAt: now, updatedAt: now }));
}

/** The tag without what was changed since it came with the app. Null: the user has made it. */
export function tagAsItCame(tag: TodoTag): TodoTag | null {
  const starter = starters.find(({ id }) => id === tag.cloudIdOrId());
  if (!starter) return null;
  const { name, color, sortOrder } = starter;
  return tag.copyWith({ name, color, sortOrder, lastUsedAt: null, unknownCloudFields: null });
}
