import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { defaultTodoFormTagIds } from '../../todos/actions/todo_defaults.ts';
import type { TodoTag } from '../../todos/store/todo_tag.ts';
import type { TodoTagManager } from '../../todos/store/todo_tag_manager.ts';

type Tags = Pick<TodoTagManager, 'findTag'>;

const lastUsed = '__last__';

/**
 * The tags that the user has set for new todos, without those that were deleted. Null when new todos get the tags used
 * last.
 */
export function presetTags(settings: AppSettings, tags: Tags): readonly TodoTag[] | null {
  if (settings.formTagsMode === lastUsed) return null;
  return defaultTodoFormTagIds(settings).flatMap(id => tags.findTag(id) ?? []);
}

export function presetTagsLabel(settings: AppSettings, tags: Tags): string {
  const preset = presetTags(settings, tags);
  if (!preset) return '上次使用';
  return preset.length > 0 ? preset.map(({ name }) => name).join(', ') : '不保留';
}

/** Sets the tags of new todos. Null gives them the tags used last. */
export function setPresetTags(settings: AppSettings, tagIds: readonly string[] | null): void {
  const chosen = tagIds?.length ? JSON.stringify(tagIds) : 'default';
  settings.change({ formTagsMode: tagIds ? chosen : lastUsed });
}
