import type { TagPickerItem } from '../../ui_common/tags/tag_picker_item.ts';
import { compareTodoTags, type TodoTag } from '../store/todo_tag.ts';

/** The tags as a picker offers them: those used last come first. */
export function tagsForPicker(tags: readonly TodoTag[]): readonly TagPickerItem[] {
  return mergeTagsByName(tags.toSorted(compareTagsByLastUse));
}

/** Makes one entry of all tags with the same name. Several devices may have made them, but to the user they are one. */
export function mergeTagsByName(tags: readonly TodoTag[]): readonly TagPickerItem[] {
  const items = new Map<string, TagPickerItem>();
  for (const tag of tags) {
    const label = tag.name.trim();
    const { key = tag.id, otherKeys = [], color = tag.color } = items.get(label) ?? {};
    const keys = new Set([key, ...otherKeys, tag.id, tag.cloudIdOrId()]);
    keys.delete(key);
    items.set(label, { key, otherKeys: [...keys], label, color });
  }
  return [...items.values()];
}

function compareTagsByLastUse(a: TodoTag, b: TodoTag): number {
  return (b.lastUsedAt?.instant ?? 0) - (a.lastUsedAt?.instant ?? 0) || compareTodoTags(a, b);
}
