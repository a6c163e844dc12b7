import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import FolderOpenOutlined from '@mui/icons-material/FolderOpenOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import UndoRounded from '@mui/icons-material/UndoRounded';
import type { Services } from '../../app_state/services.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { showDateSheet } from '../../form_parts/date_section/date_sheet.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { type Anchor, anchorAt, type Point } from '../../ui_common/menus/menu_place.ts';
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import type { SwipeAction } from '../../ui_common/swipe/swipe_cell.tsx';
import { chooseTodoList, chooseTodoPriority, chooseTodoTags } from '../actions/choose_fields.tsx';
import { deleteTodoWithScope } from '../actions/delete_todo.ts';
import { rescheduleTodo } from '../actions/reschedule_todo.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { priorityIcon } from '../priority/show_priority_popup.tsx';
import { todoPlaceOf } from '../store/todo_places.ts';
import type { TodoRowState } from './todo_row.ts';

/**
 * Kept as numbers because the menu takes them as they are for `iconColor`, while the swipe buttons
 * need text and pass them through `cssColor`.
 */
const [green, indigo, teal, orange, blue] = [0xff4caf50, 0xff3f51b5, 0xff009688, 0xffff9800, 0xff2196f3];

/**
 * The result is `unknown` so that actions returning a promise, a boolean or nothing fit into one
 * list. `showTodoRowMenu` waits for the result and drops it.
 */
type RowAction = (row: TodoRowState, anchor: Anchor) => unknown;

/** What can be done with a todo without opening it. */
export async function showTodoRowMenu(services: Services, row: TodoRowState, point: Point): Promise<void> {
  // When the menu gives back no action, `run?.` does nothing. Otherwise the anchor is made from
  // the point of the menu, so what the action opens can stand where the menu stood. The promise
  // settles only after the action has, and rejects if the action fails.
  const run = await services.get(presenterKey).showSectionedMenu(menuOf(row), point);
  await run?.(row, anchorAt(point));
}

function menuOf({ todo }: TodoRowState): readonly MenuSection<RowAction>[] {
  const { isCompleted, star, priority } = todo;
  return [
    [
      {
        label: '显示简介',
        icon: InfoOutlined,
        value: (row: TodoRowState, anchor: Anchor) => row.open(anchor),
      },
    ],
    [
      {
        label: isCompleted ? '取消完成' : '标记完成',
        icon: isCompleted ? UndoRounded : CheckCircleOutlineRounded,
        iconColor: green,
        value: toggleCompletion,
      },
      { label: '移动', icon: FolderOpenOutlined, iconColor: indigo, value: moveToList },
      {
        label: '标签',
        icon: LabelOutlined,
        iconColor: teal,
        value: ({ props: { services }, todo: { id } }: TodoRowState) => chooseTodoTags(services, id),
      },
      {
        label: star ? '取消星标' : '星标',
        icon: star ? StarRounded : StarBorderRounded,
        iconColor: orange,
        value: (row: TodoRowState) => row.toggleStar(),
      },
      {
        label: '优先级',
        icon: priorityIcon(priority),
        iconColor: priorityColor(priority),
        value: ({ props: { services }, todo: { id } }: TodoRowState, anchor: Anchor) =>
          chooseTodoPriority(services, id, anchor),
      },
    ],
    [{ label: '设置日期…', icon: EditCalendarOutlined, iconColor: blue, value: chooseDate }],
    [
      {
        label: '编辑',
        icon: EditOutlined,
        value: ({ props: { services }, entryId, todo: { categoryId } }: TodoRowState) =>
          services.get(itemEditorKey).editViewEntry({ id: entryId, kind: 'todo', categoryId }),
      },
      { label: '删除', icon: DeleteOutlineRounded, destructive: true, value: deleteTodo },
    ],
  ].map(entries => ({ entries }));
}

/**
 * Passes no wanted state, only the id, so the service decides which way to toggle. The menu gives
 * an anchor; the swipe button has none and leaves it undefined.
 */
function toggleCompletion({ props: { services }, todo }: TodoRowState, anchor?: Anchor) {
  return services.get(todoTicksKey).toggleTodoCompletion(todo.id, { anchor });
}

function moveToList({ props: { services }, todo }: TodoRowState): Promise<void> {
  return chooseTodoList(services, todo.id);
}

function deleteTodo({ props: { services }, entryId }: TodoRowState): Promise<boolean> {
  return deleteTodoWithScope(services, entryId);
}

/** Asks for another date, of a repeating todo for the day that is to be done next, unless the user wants more. */
async function chooseDate({ props, todo, entryId }: TodoRowState, anchor?: Anchor): Promise<void> {
  const { services } = props;
  const date = todoPlaceOf(todo, services.get(todoManagerKey).nextOccurrence).localStart;
  const chosen = await showDateSheet(services.get(presenterKey), { date, canClear: date !== null, anchor });
  if (chosen) await rescheduleTodo(services, entryId, chosen.day);
}

/** The actions behind the row, for a finger that swipes it to the left. */
export function completingActions(row: TodoRowState): readonly SwipeAction[] {
  // Read once per call, so the caller has to ask again after a change to get the other label or
  // icon. The star button keeps its label in both states; only its icon differs.
  const { isCompleted, star } = row.todo;
  return [
    {
      label: isCompleted ? '取消' : '完成',
      icon: isCompleted ? UndoRounded : CheckRounded,
      color: cssColor(green),
      run: () => toggleCompletion(row),
    },
    {
      label: '星标',
      icon: star ? StarRounded : StarBorderRounded,
      color: cssColor(orange),
      run: () => row.toggleStar(),
    },
  ];
}

/** The actions behind the row, for a finger that swipes it to the right. */
export function editingActions(row: TodoRowState): readonly SwipeAction[] {
  // The red is already CSS text and so needs no `cssColor`. `chooseDate` gets only the row, which
  // leaves the date sheet without an anchor.
  return [
    { label: '移动', icon: FolderOpenOutlined, color: cssColor(indigo), run: () => moveToList(row) },
    { label: '日期', icon: EditCalendarOutlined, color: cssColor(blue), run: () => chooseDate(row) },
    { label: '删除', icon: DeleteOutlineRounded, color: '#f44336', run: () => deleteTodo(row) },
  ];
}
