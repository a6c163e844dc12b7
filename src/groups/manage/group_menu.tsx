/*
 * Opens the menu of a group, or of the default group, at an anchor and carries out the one choice
 * made there. Both menus join actions with a row of colours and tell them apart by type, an action
 * being a string and a colour a number. The store can change while a menu waits for the user, so
 * each function notes the generation first and stops if it differs afterwards. Changes are stored
 * through helpers that tell the user about a failure.
 */
import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import type { Services } from '../../app_state/services.ts';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { MenuEntry, MenuSection } from '../../ui_common/menus/menu_section.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';
import type { NoteGroupEntity } from '../store/group_entity.ts';
import { moveByHand } from './reorder_groups.ts';
import { showGroupEditDialog } from './show_group_edit_dialog.tsx';

/** What is chosen in a menu: an action, or a new colour. */
type Choice<Action> = Action | Color;
type GroupAction = 'edit' | 'up' | 'down' | 'delete';

const groupActions: readonly MenuEntry<Choice<GroupAction>>[] = [
  { value: 'edit', label: '编辑', icon: EditOutlined },
  { value: 'up', label: '上移', icon: ArrowUpwardRounded },
  { value: 'down', label: '下移', icon: ArrowDownwardRounded },
  { value: 'delete', label: '删除分组', icon: DeleteOutlineRounded, destructive: true },
];

interface GroupMenuOptions {
  /** Called with the group to which the content of the deleted one belongs now. */
  readonly onDeleted?: ((parentUuid: string) => void) | undefined;
}

export async function groupMenuAt(
  services: Services,
  groups: EntityGroupStore,
  { uuid }: NoteGroupEntity,
  place: Anchor,
  { onDeleted }: GroupMenuOptions = {},
): Promise<void> {
  const { generation } = groups;
  /** The group as it is now. It may be gone while a menu or question is open. */
  const groupNow = () => {
    // In another generation the uuid is not even looked up, as the store then holds the groups of
    // another account. A deleted group can still be found, hence the check of `isDeleted` after
    // it.
    const group = generation === groups.generation ? groups.findGroup(uuid) : null;
    return group?.isDeleted ? null : group;
  };
  const colors = colorSection<Choice<GroupAction>>(groups.groupColor(uuid));
  const chosen = await showMenu(services, [{ entries: groupActions }, colors], place);
  // Looked up anew instead of using the group passed in, so the dialog and the question show a
  // name changed while the menu was open.
  const group = groupNow();
  if (chosen === null || !group) return;

  if (chosen === 'edit') {
    await showGroupEditDialog(services, groups, { group });
  } else if (chosen === 'delete') {
    const message = `删除「${group.name}」后，${groups.kindLabel}会保留并归入上一级分组。`;
    const isSure = await services.get(presenterKey).showDeleteConfirmDialog(message, '删除分组');
    // The question was a second wait, so the group may have vanished since the last look.
    if (!isSure || !groupNow()) return;
    const remove = () => groups.deleteGroup(uuid);
    // The nearest live group is asked for only after the deletion. Before it, the answer would be
    // the group itself.
    if (await storedOrTold(services, remove, '删除分组未完成，请重试'))
      onDeleted?.(groups.nearestLiveGroup(uuid));
  } else if (typeof chosen === 'number') {
    // Read before the change is stored; afterwards it would be the new colour, and taking back
    // would do nothing.
    const former = groups.groupColor(uuid);
    const recolor = (color: Color) => groups.editGroup(uuid, undefined, color);
    if (await storedOrTold(services, () => recolor(chosen), '修改分组颜色未完成，请重试'))
      offerToTakeBack(services, '已更改颜色', () => recolor(former));
  } else {
    // The place before the move lets moveByHand name the group and later put it back. If the group
    // ends up in the same place, nothing is offered to take back.
    const from = groups.groupsInTreeOrder.findIndex(other => other.uuid === uuid);
    await moveByHand(services, groups, from, () => groups.moveGroup(uuid, chosen === 'up' ? -1 : 1));
  }
}

export async function defaultGroupMenuAt(
  services: Services,
  groups: EntityGroupStore,
  place: Anchor,
): Promise<void> {
  const { generation } = groups;
  const edit = { value: 'edit' as const, label: '编辑名称和颜色', icon: EditOutlined };
  const colors = colorSection<Choice<'edit'>>(groups.defaultGroupColor, groups.defaultGroupName);
  const chosen = await showMenu(services, [{ entries: [edit] }, colors], place);
  // The default group cannot be deleted, so comparing the generation is enough here.
  if (chosen === null || generation !== groups.generation) return;

  if (chosen === 'edit') {
    await showGroupEditDialog(services, groups, { isDefault: true });
  } else {
    // With 'edit' handled above, `chosen` can only be a colour. The undefined stands for the name,
    // which stays.
    const recolor = () => groups.editDefaultGroup(undefined, chosen);
    await storedOrTold(services, recolor, '修改默认分组颜色未完成，请重试');
  }
}

function colorSection<Chosen>(color: Color, title?: string): MenuSection<Chosen | Color> {
  // The palette reports through the same `choose` as the entries, so a colour ends the menu like
  // an action does.
  return { title, entries: [], footer: choose => <ColorPaletteRow value={color} onChange={choose} /> };
}

function showMenu<Chosen>(
  services: Services,
  sections: readonly MenuSection<Chosen>[],
  place: Anchor,
): Promise<Chosen | null> {
  const presenter = services.get(presenterKey);
  const width = matchMedia('(pointer: coarse)').matches ? 264 : 224;
  return presenter.showAnchoredMenu(sections, place, { width, alignStart: true });
}
