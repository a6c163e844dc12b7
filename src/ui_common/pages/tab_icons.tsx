/*
 * Maps the id of a tab or tool to the icon, colour and label it is shown with. Icons and colours
 * stand in two constant tables here, while labels are looked up among the navigation tabs of the
 * app state, so a new id needs entries in both places. The three lookups keep no state and have an
 * answer for an id without an entry: a default icon, no colour or an empty label.
 */
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import DashboardOutlined from '@mui/icons-material/DashboardOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import HistoryOutlined from '@mui/icons-material/HistoryOutlined';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import ViewTimelineOutlined from '@mui/icons-material/ViewTimelineOutlined';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import { findNavigationTab } from '../../app_state/settings/navigation_tabs.ts';

/**
 * Taken from `SvgIcon` itself, so that whoever gets an icon can set the usual props of MUI icons
 * on it.
 */
export type Icon = typeof SvgIcon;

/**
 * The key type is plain `string`, so the compiler does not report a misspelt or forgotten id. It
 * shows up only as the fallback of `tabIcon`.
 */
const icons: Readonly<Record<string, Icon>> = {
  overview: DashboardOutlined,
  almanac: CalendarMonthOutlined,
  calendar: ViewTimelineOutlined,
  course: SchoolOutlined,
  todo: CheckCircleOutlined,
  note: StickyNote2Outlined,
  record: HistoryOutlined,
  weather: WbSunnyOutlined,
  birthday: CakeOutlined,
  anniversary: FavoriteBorder,
  countdown: TimerOutlined,
  festivals: CelebrationOutlined,
  arrange: WorkHistoryOutlined,
  cycle: WaterDropOutlined,
  date_calc: CalculateOutlined,
  almanac_detail: MenuBookOutlined,
  auspicious: CalendarMonth,
  upcoming: EventNoteOutlined,
  settings: SettingsOutlined,
};

/** The colours of the tabs that have one of their own. */
const colors: Readonly<Record<string, string>> = {
  weather: '#03a9f4',
  birthday: '#448aff',
  anniversary: '#ff5722',
  countdown: '#009688',
  festivals: '#f44336',
  arrange: '#9c27b0',
  date_calc: '#2196f3',
  almanac_detail: '#ad1457',
  auspicious: '#ff9800',
  upcoming: '#3f51b5',
};

/**
 * Falls back to the icon of `overview`, so a caller can render the result without a check.
 */
export function tabIcon(id: string): Icon {
  return icons[id] ?? DashboardOutlined;
}

export function tabColor(id: string): string | undefined {
  return colors[id];
}

/**
 * An unknown id gives an empty text and not undefined, so the result can be used as a string
 * directly.
 */
export function tabLabel(id: string): string {
  return findNavigationTab(id)?.label ?? '';
}
