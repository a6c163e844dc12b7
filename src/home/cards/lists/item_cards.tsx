import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import ViewAgendaOutlined from '@mui/icons-material/ViewAgendaOutlined';
import { type Ref, useContext } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { hiddenItems } from '../../../calendar_ui/day/hidden_items.ts';
import { itemEditorKey } from '../../../events/operations/item_editor.ts';
import { daysOfSpan } from '../../../events/range/item_days.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { ComingRows } from '../../rows/coming_rows.ts';
import type { SummaryRow } from '../../rows/summary_row.ts';
import { useOverviewSummary } from '../../rows/use_overview_summary.tsx';
import type { CardProps } from '../card_props.ts';
import { CardItemList } from './card_item_list.tsx';

/** The button of an empty card, which creates an item. */
function useNewItem(tab: 'event' | 'todo') {
  const services = useContext(ServicesContext);
  return {
    label: tab === 'todo' ? '新建待办' : '新建日程',
    run: (anchor: Anchor) => services.get(itemEditorKey).showEventEditor({ tab, anchor }),
  };
}

interface TodoCardProps extends CardProps {
  /** Whether to put more rows into the same room, as 月历 does. */
  readonly isCompact?: boolean;
}

/** 待办聚焦: the open todos, what matters most first. */
export function TodoCard({ size, actions, isCompact = false }: TodoCardProps) {
  const rows = useNotifier(useOverviewSummary().todos);
  const action = useNewItem('todo');
  const texts = isCompact
    ? { text: '暂无未完成待办' }
    : { text: '待办都处理好了', hint: '新的计划，从这里开始' };
  const empty = { icon: CheckCircleOutlined, action, ...texts };
  return rows && <CardItemList {...{ rows, size, actions, isCompact, empty }} />;
}

interface AgendaCardProps extends CardProps {
  /** Whether to show today alone, instead of seven days. */
  readonly isTodayOnly: boolean;
  readonly listRef: Ref<HTMLUListElement>;
}

/** 近期事件. */
export function AgendaCard({ size, actions, date, isTodayOnly, listRef }: AgendaCardProps) {
  const agenda = useAgenda(isTodayOnly, date);
  const action = useNewItem('event');
  const services = useContext(ServicesContext);
  if (!agenda) return null;
  const { rows, isTodayOver } = agenda;
  const text = !isTodayOnly ? '近七天没有安排' : isTodayOver ? '今天的安排已结束' : '今天没有安排';
  const hidden = rows.length === 0 && hiddenItems(services, date, date.addDays(isTodayOnly ? 0 : 6));
  const empty = { icon: ViewAgendaOutlined, action, text, hint: '留一点空白，安排喜欢的事', ...hidden };
  return <CardItemList {...{ rows, size, actions, empty, listRef }} />;
}

/** The rows of 近期事件: all of seven days, or of today alone. */
export function useAgenda(isTodayOnly: boolean, today: DateTime): ComingRows | null {
  const agenda = useNotifier(useOverviewSummary().agenda);
  return agenda && isTodayOnly ? { ...agenda, rows: rowsOfToday(agenda, today) } : agenda;
}

/** The rows of today or, once all of them are over, of tomorrow. */
function rowsOfToday({ rows, isTodayOver }: ComingRows, today: DateTime): readonly SummaryRow[] {
  if (!isTodayOver) return rows.filter(row => takesPlaceOn(row, today));
  const ofTomorrow = rows.filter(row => takesPlaceOn(row, today.addDays(1)));
  return ofTomorrow.map(row => ({ ...row, trailing: '明天' }));
}

function takesPlaceOn({ source }: SummaryRow, { epochDay }: DateTime): boolean {
  if (source.kind !== 'entry') return false;
  const { first, last } = daysOfSpan(source.entry);
  return first <= epochDay && epochDay <= last;
}

interface UpcomingCardProps extends CardProps {
  /** Whether to begin tomorrow, since today has a card of its own. */
  readonly isAfterToday: boolean;
}

/** 近期事件 of 月历: what comes next in 30 days. */
export function UpcomingCard({ size, actions, now, isAfterToday }: UpcomingCardProps) {
  const all = useNotifier(useOverviewSummary().upcoming);
  const rows = isAfterToday ? all?.filter(({ date }) => !date?.isSameDay(now)) : all;
  const action = useNewItem('event');
  const texts = { text: '未来30天暂无事件', hint: '添加日程后会显示在这里' };
  const empty = { icon: EventNoteOutlined, action, ...texts };
  return rows && <CardItemList {...{ rows, size, actions, empty }} isCompact />;
}

/** 课程表 as a list: the lessons that are left of today or, after them, those of tomorrow. */
export function CourseListCard({ size, actions }: CardProps) {
  const courses = useNotifier(useOverviewSummary().courses);
  if (!courses) return null;
  const { termName, rows, isTodayOver } = courses;
  const texts = termName
    ? { text: isTodayOver ? '今天的课程已结束' : '今天没有课程', hint: termName }
    : { text: '还没有课程表', hint: '打开课程表，添加你的学期' };
  const action = !termName && actions ? { label: '打开课程表', run: () => actions.open() } : undefined;
  return <CardItemList {...{ rows, size, actions }} empty={{ icon: SchoolOutlined, action, ...texts }} />;
}

/** 追踪记录: the latest of each tracker. */
export function TrackerCard({ size, actions }: CardProps) {
  const rows = useNotifier(useOverviewSummary().trackers);
  const empty = { icon: InsightsRounded, text: '让每一点变化可见', hint: '开始记录运动、阅读或生活' };
  return rows && <CardItemList {...{ rows, size, actions, empty }} />;
}
