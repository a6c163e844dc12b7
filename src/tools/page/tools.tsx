import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import ConfirmationNumberOutlined from '@mui/icons-material/ConfirmationNumberOutlined';
import DonutLargeRounded from '@mui/icons-material/DonutLargeRounded';
import EventAvailable from '@mui/icons-material/EventAvailable';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import IosShareOutlined from '@mui/icons-material/IosShareOutlined';
import ManageAccountsOutlined from '@mui/icons-material/ManageAccountsOutlined';
import ManageSearchRounded from '@mui/icons-material/ManageSearchRounded';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import PublicOutlined from '@mui/icons-material/PublicOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import { type PageKey, type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import {
  almanacDetailPageKey,
  dateCalculatorPageKey,
  luckyDaysPageKey,
} from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { upcomingPageKey } from '../../calendar_ui/coming/upcoming_page_key.ts';
import { ticketCalendarPageKey } from '../../calendar_ui/tickets/ticket_pages.ts';
import { cyclePageKey } from '../../cycle/page/cycle_pages.ts';
import { calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { type ItemSharer, itemSharerKey } from '../../events/operations/item_sharer.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey } from '../../special_days/festivals/festival_pages.ts';
import { shiftCalendarPageKey } from '../../special_days/shifts/shift_pages.ts';
import { weatherPageKey } from '../../weather/page/weather_pages.ts';
import { worldClockPageKey } from '../clocks/world_clock_page_key.ts';
import { timeProgressPageKey } from '../progress/time_progress_page_key.ts';

export interface Tool {
  /** The name in 工具箱. */
  readonly label: string;
  /** The names in links and cards. */
  readonly names: readonly string[];
  readonly icon: typeof SvgIcon;
  readonly color: string;
  /** The page that the tool opens. Without that page the tool is not offered. Null for a tab. */
  readonly key: PageKey<never> | null;
  /** Opens the tool, on the given day where that makes a difference. */
  readonly open: (pages: PageOpener, today: DateTime, day?: DateTime) => void;
}

/** The first tools in the order of the page. Those for sharing stand between them and the others. */
const firstTools: readonly Tool[] = [
  {
    label: '课程表',
    names: ['course'],
    icon: SchoolOutlined,
    color: '#673ab7',
    key: null,
    open: pages => pages.openTab?.('course'),
  },
  {
    label: '生日',
    names: ['birthday'],
    icon: CakeOutlined,
    color: '#448aff',
    key: specialDaysPageKey,
    open: pages => pages.open(specialDaysPageKey, 'birthday'),
  },
  {
    label: '纪念日',
    names: ['anniversary', 'remember'],
    icon: FavoriteBorder,
    color: '#ff5722',
    key: specialDaysPageKey,
    open: pages => pages.open(specialDaysPageKey, 'anniversary'),
  },
  {
    label: '倒数日',
    names: ['countdown'],
    icon: TimerOutlined,
    color: '#009688',
    key: specialDaysPageKey,
    open: pages => pages.open(specialDaysPageKey, 'countdown'),
  },
];

const otherTools: readonly Tool[] = [
  {
    label: '近期事件',
    names: ['upcoming_events', 'upcoming'],
    icon: EventNoteOutlined,
    color: '#3f51b5',
    key: upcomingPageKey,
    open: pages => pages.open(upcomingPageKey),
  },
  {
    label: '节日',
    names: ['festival', 'holiday'],
    icon: CelebrationOutlined,
    color: '#f44336',
    key: holidayOverviewPageKey,
    open: pages => pages.open(holidayOverviewPageKey, 'festivals'),
  },
  {
    label: '节气',
    names: ['solar_terms'],
    icon: SpaOutlined,
    color: '#4caf50',
    key: holidayOverviewPageKey,
    open: pages => pages.open(holidayOverviewPageKey, 'solarTerms'),
  },
  {
    label: '节假日',
    names: ['days_off'],
    icon: EventAvailable,
    color: '#ffc107',
    key: holidayOverviewPageKey,
    open: pages => pages.open(holidayOverviewPageKey, 'daysOff'),
  },
  {
    label: '排班日历',
    names: ['arrange', 'arrange_calendar'],
    icon: WorkHistoryOutlined,
    color: '#9c27b0',
    key: shiftCalendarPageKey,
    open: (pages, _, day) => pages.open(shiftCalendarPageKey, { day }),
  },
  {
    label: '生理周期',
    names: ['cycle'],
    icon: WaterDropOutlined,
    color: '#ff4081',
    key: cyclePageKey,
    open: (pages, _, day) => pages.open(cyclePageKey, day ?? null),
  },
  {
    label: '抢票日历',
    names: ['train_ticket'],
    icon: ConfirmationNumberOutlined,
    color: '#d93330',
    key: ticketCalendarPageKey,
    open: pages => pages.open(ticketCalendarPageKey),
  },
  {
    label: '天气预报',
    names: ['weather'],
    icon: WbSunnyOutlined,
    color: '#03a9f4',
    key: weatherPageKey,
    open: pages => pages.open(weatherPageKey),
  },
  {
    label: '老黄历',
    names: ['almanac', 'huangli'],
    icon: MenuBookOutlined,
    color: '#ad1457',
    key: almanacDetailPageKey,
    open: (pages, today, day = today) => pages.open(almanacDetailPageKey, day),
  },
  {
    label: '择吉日',
    names: ['auspicious', 'auspicious_day'],
    icon: CalendarMonth,
    color: '#ff9800',
    key: luckyDaysPageKey,
    open: (pages, _, day) => pages.open(luckyDaysPageKey, day ?? null),
  },
  {
    label: '日期计算',
    names: ['date_calc'],
    icon: CalculateOutlined,
    color: '#2196f3',
    key: dateCalculatorPageKey,
    open: pages => pages.open(dateCalculatorPageKey),
  },
  {
    label: '世界时钟',
    names: ['world_clock'],
    icon: PublicOutlined,
    color: '#0288d1',
    key: worldClockPageKey,
    open: pages => pages.open(worldClockPageKey),
  },
  {
    label: '时间进度',
    names: ['time_progress'],
    icon: DonutLargeRounded,
    color: '#00897b',
    key: timeProgressPageKey,
    open: pages => pages.open(timeProgressPageKey),
  },
];

/** The tools for sharing, where there is a service. */
function sharingTools(sharer: ItemSharer): readonly Tool[] {
  return [
    {
      label: '日程分享',
      names: ['calendar_share', 'share'],
      icon: IosShareOutlined,
      color: '#448aff',
      key: null,
      open: () => sharer.chooseItems(),
    },
    {
      label: '分享管理',
      names: ['share_manager', 'share_center'],
      icon: ManageSearchRounded,
      color: '#009688',
      key: null,
      open: () => sharer.openShareCenter(),
    },
  ];
}

const linkAccounts = {
  label: '关联账号',
  names: ['linked_accounts'],
  icon: ManageAccountsOutlined,
  color: '#43a047',
  key: null,
};

export function offeredTools(services: Services): readonly Tool[] {
  const pages = services.get(pageOpenerKey);
  const { addAccount } = services.get(calendarActionsKey);
  const sharer = services.find(itemSharerKey);
  const tools = [
    ...firstTools,
    ...(sharer ? sharingTools(sharer) : []),
    ...otherTools,
    ...(addAccount ? [{ ...linkAccounts, open: addAccount }] : []),
  ];
  return tools.filter(({ key }) => key === null || pages.canOpen(key));
}

/** The tool with this name. Null also while it is not offered. */
export function findTool(name: string, services: Services): Tool | null {
  return offeredTools(services).find(({ names }) => names.includes(name)) ?? null;
}
