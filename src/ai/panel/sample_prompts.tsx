import AddTaskRounded from '@mui/icons-material/AddTaskRounded';
import AlarmAddRounded from '@mui/icons-material/AlarmAddRounded';
import BeachAccessRounded from '@mui/icons-material/BeachAccessRounded';
import CakeRounded from '@mui/icons-material/CakeRounded';
import CalculateRounded from '@mui/icons-material/CalculateRounded';
import CardGiftcardRounded from '@mui/icons-material/CardGiftcardRounded';
import CelebrationRounded from '@mui/icons-material/CelebrationRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import CloudRounded from '@mui/icons-material/CloudRounded';
import EditCalendarRounded from '@mui/icons-material/EditCalendarRounded';
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import EventBusyRounded from '@mui/icons-material/EventBusyRounded';
import EventNoteRounded from '@mui/icons-material/EventNoteRounded';
import EventRepeatRounded from '@mui/icons-material/EventRepeatRounded';
import FavoriteRounded from '@mui/icons-material/FavoriteRounded';
import FlagRounded from '@mui/icons-material/FlagRounded';
import FlightTakeoffRounded from '@mui/icons-material/FlightTakeoffRounded';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import HourglassTopRounded from '@mui/icons-material/HourglassTopRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import LuggageRounded from '@mui/icons-material/LuggageRounded';
import MenuBookRounded from '@mui/icons-material/MenuBookRounded';
import MonitorHeartRounded from '@mui/icons-material/MonitorHeartRounded';
import NightsStayRounded from '@mui/icons-material/NightsStayRounded';
import PlaylistAddCheckRounded from '@mui/icons-material/PlaylistAddCheckRounded';
import SchoolRounded from '@mui/icons-material/SchoolRounded';
import TodayRounded from '@mui/icons-material/TodayRounded';
import WorkHistoryRounded from '@mui/icons-material/WorkHistoryRounded';
import type SvgIcon from '@mui/material/SvgIcon';
import type { HolidayPrompts } from './holiday_prompts.ts';

export interface SamplePrompt {
  /** The action that answers the prompt, which is offered as soon as that is there. */
  readonly action: string;
  readonly icon: typeof SvgIcon;
  readonly title: string;
  readonly text: string;
}

export interface QuickPrompt {
  readonly action: string;
  readonly label: string;
}

/** Cards to begin with. A press only writes the text into the field. */
export function samplePrompts(holiday: HolidayPrompts): readonly SamplePrompt[] {
  return [
    { action: 'plan', icon: FlightTakeoffRounded, title: '旅行规划', text: '帮我规划三天两夜的成都行程' },
    { action: 'plan_leave', icon: BeachAccessRounded, title: '拼假攻略', text: holiday.leave },
    {
      action: 'query_weather',
      icon: CloudRounded,
      title: '出行天气',
      text: '这周末北京天气怎么样，适合出去吗',
    },
    { action: 'create', icon: EditCalendarRounded, title: '记个行程', text: '明天下午3点开会，帮我记一下' },
    { action: 'query', icon: TodayRounded, title: '今天有啥事', text: '今天有什么日程和待办' },
    { action: 'update', icon: EventRepeatRounded, title: '改个时间', text: '把明天的会议改到下午4点' },
    { action: 'create', icon: AddTaskRounded, title: '添加待办', text: '添加待办：购买打印纸' },
    { action: 'summarize', icon: InsightsRounded, title: '时间复盘', text: '帮我回顾一下这周时间都花在哪了' },
    {
      action: 'suggest_todo',
      icon: FlagRounded,
      title: '先做哪个',
      text: '结合今天安排，建议我先推进哪个待办',
    },
    { action: 'summarize', icon: EventAvailableRounded, title: '哪天有空', text: '这周我有哪些空闲时间段' },
    { action: 'conflict', icon: EventBusyRounded, title: '日程撞车', text: '下周我的日程有没有时间冲突' },
    {
      action: 'split_todo',
      icon: ChecklistRounded,
      title: '任务拆解',
      text: '把"述职报告"拆解成具体待办步骤',
    },
    {
      action: 'extract_todos',
      icon: PlaylistAddCheckRounded,
      title: '提取待办',
      text: '帮我从这段会议纪要里提取待办',
    },
    { action: 'split_todo', icon: LuggageRounded, title: '出差清单', text: '列一份去上海出差3天的行李清单' },
    { action: 'create_record', icon: MonitorHeartRounded, title: '记一笔', text: '今天跑了5公里，记一下' },
    { action: 'query_record', icon: HistoryRounded, title: '过了多久', text: '上次理发是什么时候' },
    {
      action: 'set_reminder',
      icon: AlarmAddRounded,
      title: '加个提醒',
      text: '给明天下午的会议设置提前30分钟提醒',
    },
    { action: 'query_birthday', icon: CakeRounded, title: '快过生日', text: '近期有谁的生日快到了' },
    { action: 'query_anniversary', icon: FavoriteRounded, title: '纪念日', text: '距离结婚纪念日还有多少天' },
    { action: 'query_countdown', icon: HourglassTopRounded, title: '倒数日', text: '高考还有多少天' },
    {
      action: 'create_birthday',
      icon: CardGiftcardRounded,
      title: '添加生日',
      text: '添加妈妈的生日：每年农历八月十五',
    },
    { action: 'list_special_workdays', icon: WorkHistoryRounded, title: '调休安排', text: holiday.makeup },
    { action: 'query_holiday_date', icon: CelebrationRounded, title: '节日日期', text: holiday.date },
    { action: 'query_almanac', icon: MenuBookRounded, title: '老黄历', text: '今天适合搬家吗' },
    { action: 'solar_to_lunar', icon: NightsStayRounded, title: '农历转换', text: '今天是农历几月几号' },
    { action: 'count_workdays', icon: EventNoteRounded, title: '统计工作日', text: '这个月共有几个工作日' },
    { action: 'calculate_date', icon: CalculateRounded, title: '日期推算', text: '10天后是星期几' },
    {
      action: 'query_course',
      icon: SchoolRounded,
      title: '查询课表',
      text: '今天有哪些课，分别在哪个教室？',
    },
  ];
}

/** Questions that stand right above the field until the first one is asked. */
export function buildQuickPrompts({ leave }: HolidayPrompts): readonly QuickPrompt[] {
  return [
    { action: 'query', label: '📅 今天都给我排了什么？' },
    { action: 'create', label: '➕ 帮我记一下明天下午3点的会议' },
    { action: 'extract_todos', label: '📝 帮我从这段纪要里提取待办' },
    { action: 'summarize', label: '🧠 帮我回顾一下这周时间都花在哪了' },
    { action: 'summarize', label: '⏳ 这周我有哪些空闲时间段' },
    { action: 'suggest_todo', label: '🎯 结合今天安排，建议我先推进哪个待办' },
    { action: 'plan_leave', label: `🎉 ${leave}` },
    { action: 'query_course', label: '📚 今天有哪些课，分别在哪个教室？' },
  ];
}

/** The question of a prompt, without the picture before it. */
export function promptOf({ label }: QuickPrompt): string {
  return label.replace(/^[^\u4E00-\u9FFF\w]+/, '').trim();
}
