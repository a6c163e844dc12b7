import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Label } from '../../ui_common/labels/label_editor.ts';
import { LabelEditor } from '../../ui_common/labels/label_editor.tsx';
import { TodoTag } from '../store/todo_tag.ts';
import { DuplicateTagNameError, todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { deleteTagEverywhere } from './delete_tag_everywhere.ts';

/** Opens the form of a tag; null makes a new one. Resolves when the form is closed. */
export async function showTagEditor(services: Services, tag: TodoTag | null): Promise<void> {
  const presenter = services.get(presenterKey);
  await presenter.showAdaptiveFormSheet<true>(
    tag ? '编辑标签' : '新建标签',
    close => (
      <LabelEditor
        noun="标签"
        label={tag ?? undefined}
        onSave={async (label, changes) => {
          const isSaved = await (tag ? changeTag(services, tag, changes) : addTag(services, label));
          if (!isSaved) return '已存在同名标签，请使用其他名称';
          close(true);
          return undefined;
        }}
        onDelete={
          tag
            ? async () => {
                const message = `确定要删除标签「${tag.name}」吗？`;
                // Whoever declines is back in the form, which has not been closed.
                if (!(await presenter.showDeleteConfirmDialog(message, '删除标签'))) return;
                await deleteTagEverywhere(services, tag.id);
                close(true);
              }
            : undefined
        }
        onCancel={() => close(null)}
      />
    ),
    { asksWhenTyped: true },
  );
}

/** Adds a tag. False when another one has the name. */
async function addTag(services: Services, label: Label): Promise<boolean> {
  const added = new TodoTag({ ...label });
  // The manager gives back the tag that is there already if the name is taken. Another id than
  // that of the new tag therefore means that nothing was added.
  return (await services.get(todoTagManagerKey).addTag(added)).id === added.id;
}

async function changeTag(services: Services, { id }: TodoTag, changes: Changes<Label>): Promise<boolean> {
  try {
    // The changes are laid over the tag as it is stored at that moment, not over the one with
    // which the form was opened, so fields the user left alone keep what they got meanwhile.
    await services.get(todoTagManagerKey).updateTag(id, stored => stored.copyWith(changes));
    return true;
  } catch (error) {
    if (error instanceof DuplicateTagNameError) return false;
    throw error;
  }
}
