/*
 * Shows the menu behind the 更多操作 button of a tracker and runs what is chosen there. The entries
 * carry functions as their values: the presenter returns the chosen one, and showMenu calls it
 * once the menu has answered. The content flags add the entries for which the header has no room,
 * while the others are there in either case.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LockOpenOutlined from '@mui/icons-material/LockOpenOutlined';
import LockRounded from '@mui/icons-material/LockRounded';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import type { Services } from '../../app_state/services.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { MenuEntry } from '../../ui_common/menus/menu_section.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { importCsvEntry } from '../csv/tracker_data_menu.tsx';
import { moveItemsToGroup } from '../list/move_trackers.tsx';
import { toggleTrackerLockWithVerification, toggleTrackerStar } from '../list/tracker_actions.ts';
import { openTrackerTagSheet } from '../list/tracker_tags.tsx';
import type { TrackerDetailState } from './tracker_detail.ts';

/** What the menu offers because the header has no room for it. */
interface MenuContent {
  readonly starAndLock?: boolean;
  readonly tag?: boolean;
}

interface DetailMenuButtonProps extends MenuContent {
  readonly detail: TrackerDetailState;
}

/**
 * What an entry does when it is chosen. A promise that it returns is awaited by showMenu, so a
 * failure there rejects showMenu as well.
 */
type Action = (services: Services) => unknown;

export function DetailMenuButton({ detail, ...content }: DetailMenuButtonProps) {
  return (
    <CvAppBarActionButton
      icon={<MoreVertRounded />}
      tooltip="更多操作"
      density="compact"
      aria-haspopup="menu"
      onClick={({ currentTarget }) => showMenu(detail, content, currentTarget)}
    />
  );
}

async function showMenu(detail: TrackerDetailState, content: MenuContent, anchor: Anchor): Promise<void> {
  const { services } = detail.props;
  const exportCsvEntry: MenuEntry<Action> = {
    label: '导出当前类别 CSV',
    icon: FileDownloadOutlined,
    // The export code is fetched only when this entry is chosen. The name is read after that, so
    // it is the one the tracker has then, not the one it had when the menu opened.
    async value() {
      const { exportTrackerCsv } = await import('../csv/export_tracker_csv.tsx');
      await exportTrackerCsv(services, detail.item.name);
    },
  };
  const sections = [
    { entries: entriesOf(detail, content) },
    { entries: [importCsvEntry, exportCsvEntry] },
    {
      entries: [
        { label: '删除', icon: DeleteOutlineRounded, destructive: true, value: () => detail.delete() },
      ],
    },
  ];
  // Without a chosen function nothing runs.
  const run = await services.get(presenterKey).showAnchoredMenu<Action>(sections, anchor, { width: 232 });
  await run?.(services);
}

/**
 * Labels and actions are built from the item as it is when the menu opens.
 */
function entriesOf({ item, props }: TrackerDetailState, content: MenuContent): readonly MenuEntry<Action>[] {
  const { name, isStar, isLock } = item;
  const groups = props.services.get(recordGroupsKey);
  // The label says what a press will do, while the icon shows the present state: a starred item
  // has the filled star beside 取消星标. The lock below follows the same rule.
  const star: MenuEntry<Action> = {
    label: isStar ? '取消星标' : '添加星标',
    icon: isStar ? StarRounded : StarBorderRounded,
    iconColor: isStar ? 0xffffb300 : undefined,
    value: services => toggleTrackerStar(services, item),
  };
  const lock: MenuEntry<Action> = {
    label: isLock ? '解锁' : '加锁',
    icon: isLock ? LockRounded : LockOpenOutlined,
    value: services => toggleTrackerLockWithVerification(services, item),
  };
  // The path is that of the nearest live group, which need not be the one whose id the item holds.
  const group: MenuEntry<Action> = {
    label: `分组 · ${groups.groupDisplayPath(groups.nearestLiveGroup(item.groupUuid))}`,
    icon: DriveFileMoveOutlined,
    maxLines: 1,
    value: services => moveItemsToGroup(services, [name]),
  };
  const tag: MenuEntry<Action> = {
    label: '编辑标签',
    icon: LabelOutlined,
    value: services => openTrackerTagSheet(services, name),
  };
  // A flag that is left out counts as false. The order stays star, lock, group, tag, whichever of
  // them are present.
  return [...(content.starAndLock ? [star, lock] : []), group, ...(content.tag ? [tag] : [])];
}
