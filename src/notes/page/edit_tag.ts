import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import type { NotesPageState } from './notes_page.ts';

/** Gives all notes with the tag another one, or none. */
export async function editTagFromNavigation(page: NotesPageState, tag: string): Promise<void> {
  const { services } = page.props;
  const notes = services.get(noteManagerKey);
  const groups = services.get(noteGroupsKey);
  const { generation } = groups;
  const name = await services.get(presenterKey).showTextInputDialog('编辑标签', {
    hint: '标签名称',
    initialText: tag,
    confirmLabel: '保存',
    deletePrompt: `删除「${tag}」后，使用它的便签将移除此标签。`,
  });
  // Another account's notes may have come meanwhile.
  if (name === null || name === tag || page.isGone || generation !== groups.generation) return;
  if (name !== '' && notes.tagCounts.has(name)) {
    services.get(toastCenterKey).showWarningToast('已存在同名标签，请使用其他名称');
    return;
  }
  const isStored = await storedOrTold(services, () => notes.renameTag(tag, name), '修改标签失败，请重试');
  if (isStored) page.tagRenamed(tag, name);
}
