import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import GridViewRounded from '@mui/icons-material/GridViewRounded';
import TagRounded from '@mui/icons-material/TagRounded';
import ViewColumnOutlined from '@mui/icons-material/ViewColumnOutlined';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { GroupedTodoList } from './grouped_todo_list.tsx';
import type { RegisteredTodoView } from './todo_view.tsx';

const View = GroupedTodoList;
// These views are fetched. With `lazy`, the whole page would be gone until they are there.
const TodoBoard = fetchedPage(async () => (await import('../board/todo_board.tsx')).TodoBoard);
const QuadrantView = fetchedPage(async () => (await import('../quadrants/quadrant_view.tsx')).QuadrantView);

/**
 * All views, in the order of the switcher. A view of its own folder joins here; it should be fetched when it is first
 * shown.
 */
export const todoViews: readonly RegisteredTodoView[] = [
  { id: 'date', label: '日期', icon: CalendarTodayOutlined, color: 0xff2196f3, View },
  { id: 'priority', label: '优先级', icon: FlagOutlined, color: 0xffff9800, View },
  { id: 'list', label: '清单', icon: FormatListBulletedRounded, color: 0xff4caf50, View },
  { id: 'tag', label: '标签', icon: TagRounded, color: 0xff9c27b0, View },
  {
    ...{ id: 'board', label: '看板', icon: ViewColumnOutlined, color: 0xff3f51b5, View: TodoBoard },
    spansFold: true,
  },
  {
    ...{ id: 'quadrant', label: '四象限', icon: GridViewRounded, color: 0xfff44336, View: QuadrantView },
    spansFold: true,
  },
];
