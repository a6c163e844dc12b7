import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showTagPicker } from '../../ui_common/tags/show_tag_picker.tsx';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { showTagEditor } from './show_tag_editor.tsx';
import { tagsForPicker } from './tag_picker_items.ts';

const newTagColor = 0xff2196f3;

/** Asks which tags a todo is to have. Gives their ids; null when the user turned away. */
export function showTodoTagPicker(
  services: Services,
  tagIds: readonly string[],
  title = '选择标签',
): Promise<readonly string[] | null> {
  const tags = services.get(todoTagManagerKey);
  return showTagPicker(services.get(presenterKey), {
    title,
    // Asked for anew on each call, since the manager replaces its list with every change and a
    // list taken once would miss new tags.
    tags: () => tagsForPicker(tags.tags),
    value: tagIds,
    multiple: true,
    useTagColors: true,
    // If a tag of that name exists, addTag gives that one, and its id is used.
    onCreate: async name => (await tags.addTag(new TodoTag({ name, color: newTagColor }))).id,
    onEdit: ({ key }) => showTagEditor(services, tags.findTag(key)),
  });
}
