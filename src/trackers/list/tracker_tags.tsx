/*
 * Handles the tags of trackers: choosing one for a tracker, and creating, renaming or deleting
 * them. `openTrackerTagSheet` loads the tags, runs the picker with callbacks that store changes
 * while it is open, and afterwards saves the choice with an offer to undo it. Renaming and
 * deleting share `renameTrackerTag`, which changes the records' side first and the list filter
 * after it. Since the sheet can stay open for long, the tags' generation is compared again before
 * changes are started.
 */
import type { Services } from '../../app_state/services.ts';
import { recordTagsKey } from '../../groups/store/entity_group_store.ts';
import { isValidEntityName } from '../../groups/store/group_entity.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { loadedOrTold, storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { showTagPicker } from '../../ui_common/tags/show_tag_picker.tsx';
import type { TagPickerItem } from '../../ui_common/tags/tag_picker_item.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import { tagColorFor } from '../look/tag_color.ts';
import { trackerFilterOf } from './tracker_filter.ts';

/** Lets the user choose the tag of an item or, without a name, rename and delete all tags. */
export async function openTrackerTagSheet(services: Services, name?: string): Promise<void> {
  const trackers = services.get(recordManagerKey);
  const tags = services.get(recordTagsKey);
  const presenter = services.get(presenterKey);
  // Has to be read before the first await, or a change during loading would go unnoticed.
  const { generation } = tags;
  // Tags of another account may have come meanwhile.
  const isCurrent = () => generation === tags.generation;
  if (!(await loadedOrTold(services, tags, '分组加载未完成，请重试')) || !isCurrent()) return;

  // '' stands for no tag throughout: here, in the comparison below and when saving.
  const current = name === undefined ? '' : trackers.tagNameOf(trackers.categoryByName(name));
  const chosen = await showTagPicker(presenter, {
    title: name === undefined ? '追踪标签管理' : '选择标签',
    // Passed as a function, so the choices can be worked out anew after a tag was created, renamed
    // or deleted.
    tags: () => tagChoices(trackers),
    value: current === '' ? [] : [current],
    manages: name === undefined,
    showCounts: true,
    useTagColors: true,
    async onCreate(tag) {
      if (!isCurrent()) return null;
      // The name is returned only after the group has been stored; null tells that nothing was
      // created.
      if (isValidEntityName(tag)) {
        await tags.findOrCreateGroupByName(tag);
        return tag;
      }
      services.get(toastCenterKey).showWarningToast('请输入 1–80 个有效字符作为标签名称');
      return null;
    },
    onRename: async ({ key }, newName) => isCurrent() && renameTrackerTag(services, key, newName),
    async onDelete({ key }) {
      const message = `删除「${key}」后，使用它的追踪项目将移除这个标签。所有历史记录都会保留。`;
      const isSure = await presenter.showDeleteConfirmDialog(message, '删除追踪标签');
      // Goes on only after the user has confirmed. The account is checked after the dialog, as it
      // may have changed while that was open.
      return isSure && isCurrent() && renameTrackerTag(services, key, '');
    },
  });
  // Ends here when nothing was chosen, when tags were only managed, or when the account changed or
  // the tracker vanished while the picker was open.
  if (!chosen || name === undefined || !isCurrent() || !trackers.hasRecordsOrCategory(name)) return;
  // An empty choice yields '', which removes the tag.
  const [tag = ''] = chosen;
  // Makes a function that does the saving, so the same code serves both ways: going from '工作' to
  // '家庭', `save('家庭')` stores and `save('工作')` takes it back.
  const save = (newTag: string) => () => trackers.setCategoryTag(name, newTag);
  if (tag === current || !(await storedOrTold(services, save(tag), '修改标签失败，请重试'))) return;
  offerToTakeBack(services, tag ? `已设置标签「${tag}」` : '已移除标签', save(current));
}

/**
 * Renames a tag everywhere, also where it is chosen in the list; '' deletes it. False when that is not done, which the
 * user has been told.
 */
export async function renameTrackerTag(services: Services, tag: string, newName: string): Promise<boolean> {
  // Stays false both when the manager refuses the name and when storing fails, so the two cases
  // look alike to callers.
  let isDone = false;
  const rename = async () => {
    isDone = await services.get(recordManagerKey).renameOrDeleteTag(tag, newName);
    if (!isDone) services.get(toastCenterKey).showWarningToast('标签名称已存在或无法修改');
  };
  await storedOrTold(services, rename, '修改标签失败，请重试');
  // The filter follows only after the change went through; otherwise it would point to a name that
  // the trackers do not have.
  if (isDone) trackerFilterOf(services).renameTag(tag, newName);
  return isDone;
}

/**
 * Counts in one pass over the trackers and then looks up each tag name, instead of searching the
 * trackers once per tag. Tags that no tracker shows get 0.
 */
function tagChoices(trackers: RecordManager): readonly TagPickerItem[] {
  const counts = new Map<string, number>();
  for (const item of trackers.categories) {
    const tag = trackers.shownTagOf(item);
    counts.set(tag, (counts.get(tag) ?? 0) + 1);
  }
  return trackers.allTagNames.map(tag => ({
    key: tag,
    label: tag,
    color: tagColorFor(tag),
    count: counts.get(tag) ?? 0,
  }));
}
