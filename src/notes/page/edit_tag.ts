import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { renameNoteTag } from '../attributes/rename_note_tag.ts';
import type { NotesPageState } from './notes_page.ts';

/** Asks for another name of a tag, or deletes it, in all its notes. */
export async function editTagFromNavigation(page: NotesPageState, tag: string): Promise<void> {
  const { services } = page.props;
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
  await renameNoteTag(services, tag, name, '修改标签失败，请重试');
}
