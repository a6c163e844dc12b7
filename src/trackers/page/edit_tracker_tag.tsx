import type { Services } from '../../app_state/services.ts';
import { recordTagsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { renameTrackerTag } from '../list/tracker_tags.tsx';

/** Asks for another name of a tag, or deletes it, in all its trackers. */
export async function editTrackerTag(services: Services, tag: string): Promise<void> {
  const tags = services.get(recordTagsKey);
  const { generation } = tags;
  const name = await services.get(presenterKey).showTextInputDialog('编辑标签', {
    hint: '标签名称',
    initialText: tag,
    confirmLabel: '保存',
    deletePrompt: `删除「${tag}」后，使用它的追踪项目将移除此标签，历史记录会保留。`,
  });
  // Another account's tags may have come meanwhile.
  if (name === null || name === tag || generation !== tags.generation) return;
  await renameTrackerTag(services, tag, name);
}
