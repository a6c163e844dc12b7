/*
 * Builds the actions offered for a tracker from its row or card, and runs the chosen one. Small
 * entry builders turn the tracker's present state into a label, an icon and a function.
 * `showTrackerMenu` arranges these entries as a sheet or a sectioned menu, and
 * `trackerSwipeActions` recolours some of them for swiping. A choice is passed around as the
 * function itself, so no switch over action names is needed.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LabelRounded from '@mui/icons-material/LabelRounded';
import LockOpenOutlined from '@mui/icons-material/LockOpenOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { type Color, cssColor } from '../../ui_common/look/color.ts';
import { ActionSheet } from '../../ui_common/menus/action_sheet.tsx';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { SwipeAction } from '../../ui_common/swipe/swipe_cell.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import { isOwnerOfItem } from '../data/record_dialogs.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { showTrackerAppearance } from '../look/show_tracker_appearance.tsx';
import { moveItemsToGroup } from './move_trackers.tsx';
import { openTracker, type ShowTracker } from './open_tracker.ts';
import { deleteTracker, toggleTrackerLockWithVerification, toggleTrackerStar } from './tracker_actions.ts';
import { openTrackerTagSheet } from './tracker_tags.tsx';

/**
 * The result is `unknown` because callers use none of it. `showTrackerMenu` still awaits it, so
 * its own promise settles only after the action has ended.
 */
type TrackerAction = (services: Services, item: RecordCategory) => unknown;

/**
 * One entry serves menu, sheet and swipe alike. `value` is what the presenter hands back when the
 * entry is chosen.
 */
interface TrackerEntry {
  readonly label: string;
  readonly icon: SegmentIcon;
  readonly iconColor?: Color | undefined;
  readonly destructive?: boolean;
  readonly value: TrackerAction;
}

/**
 * What can be done with a tracker without opening it: a menu where it was pressed, or a sheet on phones. `show` opens it
 * beside the list, in place of a page of its own.
 */
export async function showTrackerMenu(
  services: Services,
  name: string,
  place: Point | 'sheet',
  show?: ShowTracker,
): Promise<void> {
  const trackers = services.get(recordManagerKey);
  // The tracker may be gone by the time the menu is asked for, so nothing opens for a name without
  // records or category.
  if (!trackers.hasRecordsOrCategory(name)) return;
  const item = trackers.categoryByName(name);
  const tag = trackers.shownTagOf(item);
  const presenter = services.get(presenterKey);
  // Both branches end in the chosen action, or in nothing when the user closes without choosing.
  // `show` matters only for the menu, as the sheet has no entry that opens the tracker.
  const run =
    place === 'sheet'
      ? await presenter.showAdaptiveFormSheet<TrackerAction>(name, close => (
          <ActionSheet entries={sheetEntries(item, tag)} onChoose={close} />
        ))
      : await presenter.showSectionedMenu(menuSections(item, tag, show), place);
  // Runs after the menu has given its answer, with the item as it was read before the menu opened.
  await run?.(services, item);
}

/** The actions of `<SwipeCell {...trackerSwipeActions(services, name)}>` around a row on phones. */
export function trackerSwipeActions(services: Services, name: string) {
  // Returns a function, so the tracker is looked up when the actions are asked for and not when
  // the row is drawn. Labels such as lock or unlock then fit the state at that moment.
  const actions = (entriesOf: (item: RecordCategory) => readonly TrackerEntry[]) => () => {
    const item = services.get(recordManagerKey).categoryByName(name);
    // Red is the fallback for entries without a colour. Of those used here that is `deleteEntry`;
    // lock and star get theirs below.
    return entriesOf(item).map(
      ({ label, icon, iconColor = red, value }): SwipeAction => ({
        label,
        icon,
        color: cssColor(iconColor),
        run: () => value(services, item),
      }),
    );
  };
  // The spreads replace label or colour for swiping only; the entries for menu and sheet stay as
  // they are.
  return {
    startActions: actions(item => [
      { ...lockEntry(item), label: item.isLock ? '解锁' : '加锁', iconColor: orange },
      deleteEntry,
    ]),
    endActions: actions(item => [{ ...starEntry(item), iconColor: amber }]),
  };
}

/**
 * Must stand above `appearanceEntry`, which reads `blue` while the module is being evaluated. The
 * functions further up may use these names because they run later.
 */
const [amber, blue, orange, red] = [0xffffc107, 0xff2196f3, 0xffff9800, 0xfff44336];

/**
 * `moveItemsToGroup` takes a list of names, so the single tracker is wrapped in one.
 */
const moveEntry: TrackerEntry = {
  label: '移动到分组',
  icon: DriveFileMoveOutlined,
  value: (services, { name }) => moveItemsToGroup(services, [name]),
};
const appearanceEntry: TrackerEntry = {
  label: '外观',
  icon: PaletteOutlined,
  iconColor: blue,
  value: (services, { name }) => showTrackerAppearance(services, name),
};
/**
 * Has no `iconColor` on purpose of the swipe fallback: `trackerSwipeActions` then paints it red,
 * while `destructive` marks it for menu and sheet.
 */
const deleteEntry: TrackerEntry = {
  label: '删除',
  icon: DeleteOutlineRounded,
  destructive: true,
  value: (services, { name }) => deleteTracker(services, name),
};

/**
 * Puts the present tag into the label: '标签' with the tag '工作' becomes '标签「工作」', and with '' it
 * stays '标签', with an outlined icon.
 */
function tagEntry(label: string, tag: string): TrackerEntry {
  return {
    label: tag === '' ? label : `${label}「${tag}」`,
    icon: tag === '' ? LabelOutlined : LabelRounded,
    // The ownership check is awaited first, and the tag sheet opens only if it passes.
    value: async (services, { name }) =>
      (await isOwnerOfItem(services, name)) && openTrackerTagSheet(services, name),
  };
}

/**
 * The label names what a press will do, while the icon shows the present state: a starred tracker
 * has a filled amber star and offers to remove it.
 */
function starEntry({ isStar }: RecordCategory): TrackerEntry {
  return {
    label: isStar ? '取消星标' : '星标',
    icon: isStar ? StarRounded : StarBorderRounded,
    iconColor: isStar ? amber : undefined,
    value: toggleTrackerStar,
  };
}

/**
 * Unlike the star, label and icon both show what will happen: a locked tracker gets the open lock.
 */
function lockEntry({ isLock }: RecordCategory): TrackerEntry {
  return {
    label: isLock ? '解除锁定' : '锁定',
    icon: isLock ? LockOpenOutlined : LockOutlined,
    value: toggleTrackerLockWithVerification,
  };
}

function menuSections(
  item: RecordCategory,
  tag: string,
  show: ShowTracker | undefined,
): readonly MenuSection<TrackerAction>[] {
  // Built on each call, not as a constant like its neighbours, because it has to carry `show`. The
  // undefined argument is the record to look for; editing aims at none.
  const edit: TrackerEntry = {
    label: '编辑',
    icon: EditOutlined,
    value: (services, { name }) => openTracker(services, name, undefined, show),
  };
  return [
    { entries: [moveEntry, tagEntry('标签', tag), starEntry(item), lockEntry(item), appearanceEntry] },
    { entries: [edit, deleteEntry] },
  ];
}

/**
 * The sheet words some labels more fully than the menu and leaves out editing and appearance.
 */
function sheetEntries(item: RecordCategory, tag: string): readonly TrackerEntry[] {
  const star = starEntry(item);
  // Only the label for adding is replaced, as the one for removing a star is already complete.
  return [
    moveEntry,
    item.isStar ? star : { ...star, label: '添加星标' },
    lockEntry(item),
    tagEntry(tag === '' ? '设置标签' : '更改标签', tag),
    deleteEntry,
  ];
}
