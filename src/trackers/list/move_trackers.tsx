/*
 * Moves trackers to a group picked in a sheet, then offers to undo it. Whatever was read before
 * the sheet opened may be outdated once it closes, so names and groups are checked again before
 * anything is stored.
 */
import type { Services } from '../../app_state/services.ts';
import { countsByGroup } from '../../groups/manage/counts_by_group.ts';
import { showGroupManagerSheet } from '../../groups/manage/show_group_manager_sheet.tsx';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { recordManagerKey } from '../data/record_manager.ts';

/** Asks for a group and moves the trackers there. False when they stay where they are. */
export async function moveItemsToGroup(services: Services, names: readonly string[]): Promise<boolean> {
  const [first] = names;
  if (first === undefined) return false;
  const trackers = services.get(recordManagerKey);
  const groups = services.get(recordGroupsKey);
  // Compared again after the sheet: if it has changed by then, the choice is dropped.
  const { generation } = groups;
  const chosen = await showGroupManagerSheet(services, groups, {
    title: names.length === 1 ? '移动追踪项目' : `移动 ${names.length} 个追踪项目`,
    highlighted: groups.nearestLiveGroup(trackers.categoryByName(first).groupUuid),
    counts: countsByGroup(groups, trackers.revision, () => trackers.categories),
    showAllRow: false,
  });
  // Trackers deleted while the sheet was open are left out, so the move does not touch them.
  const kept = names.filter(name => trackers.hasRecordsOrCategory(name));
  if (!chosen || kept.length === 0 || generation !== groups.generation) return false;
  const groupUuid = chosen.uuid ?? '';
  // Must be read before the move, as undoing needs the old groups.
  const former = kept.map(name => trackers.categoryByName(name));
  const move = () => trackers.moveCategoriesToGroup(kept, groupUuid);
  if (!(await storedOrTold(services, move, '移动未完成，请重试'))) return false;
  const path = groups.groupDisplayPath(groupUuid);
  offerToTakeBack(services, `已将 ${kept.length} 个项目移至「${path}」`, () =>
    trackers.change(edit => {
      // This `groupUuid` hides the outer one: each tracker returns to its own former group.
      for (const { name, groupUuid } of former)
        edit.changeKnownCategory(name, item => item.copyWith({ groupUuid }));
    }),
  );
  return true;
}
