/*
 * Offers the views, groups and tags of a navigation object in one anchored menu, followed by the
 * actions on groups. Every entry carries a function as its value, so the menu's result is simply
 * called, whichever section it came from. entryOf builds the entries for views, groups and tags
 * alike, which keeps their counts, check marks and edit buttons the same.
 */
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import CircleRounded from '@mui/icons-material/CircleRounded';
import CreateNewFolderOutlined from '@mui/icons-material/CreateNewFolderOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import FolderCopyOutlined from '@mui/icons-material/FolderCopyOutlined';
import SellOutlined from '@mui/icons-material/SellOutlined';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { MenuEntry, MenuIcon } from '../../ui_common/menus/menu_section.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import type { GroupNavigation, GroupNavigationItem } from './group_navigation.ts';
import styles from './show_group_filter_sheet.module.css';

type Action = () => void;

/** Shows the navigation as a menu, where there is no room for the panel. */
export async function showGroupFilterSheet(
  services: Services,
  navigation: GroupNavigation,
  anchor: Anchor,
): Promise<void> {
  const { views, groups, tags, multipleTags, onManageTags, onEditTag } = navigation;
  // The switch for choosing several tags comes first and the entry for managing them last, each
  // only if the navigation offers it. toggle is handed over detached from multipleTags, so it has
  // to work without its this.
  const tagEntries: readonly MenuEntry<Action>[] = [
    ...(multipleTags
      ? [
          {
            value: multipleTags.toggle,
            label: '多选标签',
            icon: ChecklistRounded,
            selected: multipleTags.isOn,
          },
        ]
      : []),
    ...tags.map(tag => entryOf(tag, SellOutlined, () => onEditTag(tag.label))),
    ...(onManageTags ? [{ value: onManageTags, label: '新建、管理标签', icon: SellOutlined }] : []),
  ];
  // Sections without entries are dropped, so no title stands over nothing: without tags, switch
  // and managing entry, the tag section is gone. A group without an icon gets a circle, tinted by
  // iconColor.
  const sections = [
    { entries: views.map(view => entryOf(view, view.icon)) },
    {
      title: '分组',
      entries: groups.map(group => entryOf(group, group.icon ?? CircleRounded)),
    },
    { title: '标签（当前范围）', entries: tagEntries },
    {
      entries: [
        { value: navigation.onNewGroup, label: '新建分组', icon: CreateNewFolderOutlined },
        { value: navigation.onManageGroups, label: '管理分组', icon: FolderCopyOutlined },
        { value: navigation.onBatchOrganise, label: navigation.batchLabel, icon: ChecklistRounded },
      ],
    },
  ].filter(({ entries }) => entries.length > 0);
  const options = { width: 280, alignStart: true, maxHeight: 640, leastHeight: 380 };
  // Resolves to the function of the chosen entry, or to nothing if none was chosen.
  const run = await services.get(presenterKey).showAnchoredMenu(sections, anchor, options);
  run?.();
}

/**
 * Turns a view, group or tag into a menu entry that runs its onChoose. Only tags are given onEdit,
 * and so only they show the edit button.
 */
function entryOf(item: GroupNavigationItem, icon?: MenuIcon, onEdit?: Action): MenuEntry<Action> {
  const { label, color, count, selected, onChoose } = item;
  return {
    value: onChoose,
    label,
    icon,
    iconColor: color,
    selected,
    maxLines: 1,
    // The edit button passes onEdit to choose, which makes it the menu's result in place of the
    // entry's own onChoose. A count of 0 is left out, as the comparison then yields false and
    // React renders nothing for it.
    trailing: choose => (
      <span className={styles.trailing}>
        {count > 0 && count}
        {onEdit && (
          <CvAppBarActionButton
            icon={<EditOutlined />}
            tooltip={`编辑标签「${label}」`}
            size={36}
            iconSize={16}
            onClick={() => choose(onEdit)}
          />
        )}
        {selected && <CheckRounded className={styles.check} />}
      </span>
    ),
  };
}
