import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import FlipOutlined from '@mui/icons-material/FlipOutlined';
import FormatQuoteRounded from '@mui/icons-material/FormatQuoteRounded';
import GridViewRounded from '@mui/icons-material/GridViewRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import PublicOutlined from '@mui/icons-material/PublicOutlined';
import ScheduleOutlined from '@mui/icons-material/ScheduleOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import TimelapseOutlined from '@mui/icons-material/TimelapseOutlined';
import TodayOutlined from '@mui/icons-material/TodayOutlined';
import ViewAgendaOutlined from '@mui/icons-material/ViewAgendaOutlined';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import type { MonthCardKind } from './month_card_kinds.ts';
import type { OverviewCardKind } from './overview_card_kinds.ts';

/** The icons of all kinds of cards, the same on both boards. */
export const cardIcons: Readonly<Record<OverviewCardKind | MonthCardKind, typeof TodayOutlined>> = {
  calendar: CalendarMonthOutlined,
  weather: WbSunnyOutlined,
  agenda: ViewAgendaOutlined,
  todo: CheckCircleOutlined,
  progress: TimelapseOutlined,
  motto: FormatQuoteRounded,
  dates: CelebrationOutlined,
  notes: StickyNote2Outlined,
  course: SchoolOutlined,
  records: InsightsRounded,
  tools: GridViewRounded,
  almanac: MenuBookOutlined,
  arrange: WorkHistoryOutlined,
  festivals: AutoAwesomeOutlined,
  flipClock: FlipOutlined,
  analogClock: ScheduleOutlined,
  worldClock: PublicOutlined,
  upcoming: EventNoteOutlined,
  date: TodayOutlined,
};
