import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DriveFileMoveOutlined from '@mui/icons-material/DriveFileMoveOutlined';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import FolderOpenOutlined from '@mui/icons-material/FolderOpenOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import OpenInNewRounded from '@mui/icons-material/OpenInNewRounded';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import SkipNextRounded from '@mui/icons-material/SkipNextRounded';
import SkipPreviousRounded from '@mui/icons-material/SkipPreviousRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import UndoRounded from '@mui/icons-material/UndoRounded';
import type { Services } from '../../app_state/services.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { itemSharerKey } from '../../events/operations/item_sharer.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { editOwnReminders } from '../../reminders/settings/edit_read_only_reminders.tsx';
import { chooseTodoList, chooseTodoPriority, chooseTodoTags } from '../../todos/actions/choose_fields.tsx';
import { starTodo } from '../../todos/actions/shared_fields.ts';
import { priorityIcon } from '../../todos/priority/show_priority_popup.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuIcon } from '../../ui_common/menus/menu_section.ts';
import { kindIcon } from '../day/item_icons.tsx';
import { findItem } from '../panel/find_item.ts';
import { itemPanelsKey } from '../panel/item_panels.ts';
import { chooseCalendar, chooseDate, type PressedItem } from './choose_place_and_date.tsx';
import { deleteViewEntry } from './delete_view_entry.ts';
import { buildItemMenu, type ItemMenuAction } from './item_menu.ts';
import { goToNeighbour } from './repeat_navigation.ts';

/** Shows what can be done with an item, and does it. Each action reads the item anew. */
export async function showItemMenu(services: Services, press: PressedItem, point: Point): Promise<void> {
  const sections = buildItemMenu(services, press.entry).map(group => ({
    entries: group.map(({ action, label, priority }) => ({
      value: action,
      label,
      icon: priority
        ? priorityIcon(priority)
        : (action === 'openPage' && kindIcon(press.entry)) || looks[action].icon,
      iconColor: priority ? priorityColor(priority) : looks[action].color,
      destructive: action === 'delete',
    })),
  }));
  const action = await services.get(presenterKey).showSectionedMenu(sections, point);
  if (action) await looks[action].run(services, press);
}

interface ActionLook {
  readonly icon: MenuIcon;
  readonly color?: Color;
  readonly run: (services: Services, press: PressedItem) => unknown;
}

const [green, teal, orange] = [0xff43a047, 0xff26a69a, 0xfffb8c00];
const complete = { icon: CheckCircleOutlineRounded, color: green };

const looks: Readonly<Record<ItemMenuAction, ActionLook>> = {
  openPage: {
    icon: OpenInNewRounded,
    run: (services, { entry, day, anchor }) =>
      services.get(agendaItemsKey).otherItem(entry.id)?.open?.({ day, anchor }),
  },
  showInfo: {
    icon: InfoOutlined,
    run: (services, { entry, anchor }) => services.get(itemPanelsKey).showInfo(entry, anchor),
  },
  share: {
    icon: ShareOutlined,
    run(services, { entry }) {
      const found = findItem(services, entry);
      if (found) services.find(itemSharerKey)?.shareItem(found.item);
    },
  },
  complete: { ...complete, run: (services, press) => toggleDone(services, press, '已标记完成') },
  reopen: {
    icon: UndoRounded,
    color: green,
    run: (services, press) => toggleDone(services, press, '已取消完成'),
  },
  tags: {
    icon: LabelOutlined,
    color: teal,
    run: (services, { entry }) => chooseTodoTags(services, entry.id),
  },
  addStar: {
    icon: StarBorderRounded,
    color: orange,
    run: (services, { entry }) => starTodo(services, entry.id, true),
  },
  removeStar: {
    icon: StarRounded,
    color: orange,
    run: (services, { entry }) => starTodo(services, entry.id, false),
  },
  priority: {
    icon: priorityIcon('none'),
    run: (services, { entry, anchor }) => chooseTodoPriority(services, entry.id, anchor),
  },
  moveToList: { icon: FolderOpenOutlined, run: (services, { entry }) => chooseTodoList(services, entry.id) },
  moveToCalendar: { icon: DriveFileMoveOutlined, run: chooseCalendar },
  setDate: { icon: EditCalendarOutlined, run: chooseDate },
  nextRepeat: { icon: SkipNextRounded, run: (services, { entry }) => goToNeighbour(services, entry, 'next') },
  previousRepeat: {
    icon: SkipPreviousRounded,
    run: (services, { entry }) => goToNeighbour(services, entry, 'previous'),
  },
  reminders: {
    icon: NotificationsNoneRounded,
    run(services, { entry }) {
      const found = findItem(services, entry);
      return found && editOwnReminders(services, found.item);
    },
  },
  edit: {
    icon: EditOutlined,
    run: (services, { entry, anchor }) => services.get(itemEditorKey).editViewEntry(entry, anchor),
  },
  delete: { icon: DeleteOutlineRounded, run: (services, { entry }) => deleteViewEntry(services, entry) },
};

function toggleDone(services: Services, { entry, anchor }: PressedItem, done: string): Promise<unknown> {
  const toggle = () => services.get(todoTicksKey).toggleTodoCompletion(entry.id, { showsDay: true, anchor });
  return changeByHand(services, toggle, isChanged => (isChanged ? done : null));
}
