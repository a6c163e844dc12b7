/*
 * Builds a menu of the default group, the others in tree order and an entry for a new group, and
 * turns the choice into a uuid. The entries are made once, which is why the store must be loaded
 * first. A change of generation while the menu or the edit dialog is open gives null, since the
 * uuid would belong to another account's groups.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { labelEntry } from '../../ui_common/labels/label_entry.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';
import { showGroupEditDialog } from './show_group_edit_dialog.tsx';

/** The chosen group. Null stands for a new one. */
type Choice = { readonly uuid: string | null };

/**
 * Asks for the group of a single item in a menu. Gives the uuid, '' for the default group; null when the user turned
 * away.
 */
export async function pickGroup(
  services: Services,
  groups: EntityGroupStore,
  currentUuid: string,
  anchor: Anchor,
): Promise<string | null> {
  if (!(await loadedOrTold(services, groups, '分组加载未完成，请重试'))) return null;
  const { generation } = groups;
  // If the item's group was deleted, the mark goes to the live group that now holds its content.
  const current = groups.nearestLiveGroup(currentUuid);
  const entries = ['', ...groups.groupsInTreeOrder.map(({ uuid }) => uuid)].map(uuid => {
    const label = { name: groups.groupDisplayPath(uuid), color: groups.groupColor(uuid) };
    return labelEntry<Choice>({ uuid }, label, uuid === current);
  });
  const create = { value: { uuid: null }, label: '新建分组', icon: AddRounded };
  const sections = [{ title: groups.kind.title, entries }, { entries: [create] }];
  const options = { width: 280, maxHeight: 480, alignStart: true, leastHeight: 320 };
  const chosen = await services.get(presenterKey).showAnchoredMenu<Choice>(sections, anchor, options);
  // A dismissed menu gives null itself, while the entry for a new group gives an object whose uuid
  // is null.
  if (!chosen || generation !== groups.generation) return null;
  // Only null leads to the dialog. The '' of the default group has to pass through, which `||`
  // would prevent.
  const uuid = chosen.uuid ?? (await showGroupEditDialog(services, groups));
  return generation === groups.generation ? uuid : null;
}
