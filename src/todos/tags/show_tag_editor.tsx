import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Label } from '../../ui_common/labels/label_editor.ts';
import { LabelEditor } from '../../ui_common/labels/label_editor.tsx';
import { TodoTag } from '../store/todo_tag.ts';
import { DuplicateTagNameError, todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { deleteTagEverywhere } from './delete_tag_everywhere.ts';

/** Without a tag the form makes a new one. Resolves when it is closed. */
export async function showTagEditor(services: Services, tag: TodoTag | null): Promise<void> {
  const presenter = services.get(presenterKey);
  await presenter.showAdaptiveFormSheet<true>(tag ? '编辑标签' : '新建标签', close => (
    <LabelEditor
      noun="标签"
      label={tag ?? undefined}
      onSave={async label => {
        if (!(await saveTag(services, tag, label))) return '已存在同名标签，请使用其他名称';
        close(true);
        return undefined;
      }}
      onDelete={
        tag
          ? async () => {
              const message = `确定要删除标签「${tag.name}」吗？`;
              if (!(await presenter.showDeleteConfirmDialog(message, '删除标签'))) return;
              await deleteTagEverywhere(services, tag.id);
              close(true);
            }
          : undefined
      }
      onCancel={() => close(null)}
    />
  ));
}

/** False: another tag has the name. */
async function saveTag(services: Services, tag: TodoTag | null, label: Label): Promise<boolean> {
  const tags = services.get(todoTagManagerKey);
  if (!tag) {
    const added = new TodoTag({ ...label });
    return (await tags.addTag(added)).id === added.id;
  }
  try {
    await tags.updateTag(tag.id, stored => stored.copyWith(label));
    return true;
  } catch (error) {
    if (error instanceof DuplicateTagNameError) return false;
    throw error;
  }
}
