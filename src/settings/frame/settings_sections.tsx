/*
 * Holds the table from which the settings lists and the section pane are drawn. Each entry joins a
 * key, a title and an icon to a Page, and its optional flags tell the page frame what to draw
 * around it and when to leave its row out. The grouped sections hand fetchedPage a function around
 * a dynamic import, so their modules are not static imports of this table; the account section
 * goes through KeyedPage instead. The components are made once, when the module loads, which keeps
 * their identity stable between renders: made during a render, they would be mounted anew each
 * time.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import CloudSyncOutlined from '@mui/icons-material/CloudSyncOutlined';
import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LinkRounded from '@mui/icons-material/LinkRounded';
import NotificationsActiveOutlined from '@mui/icons-material/NotificationsActiveOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import SmartToyOutlined from '@mui/icons-material/SmartToyOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import ViewWeekOutlined from '@mui/icons-material/ViewWeekOutlined';
import WidgetsOutlined from '@mui/icons-material/WidgetsOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ComponentType } from 'react';
import { accountPageKey, type SettingsSectionKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { KeyedPage } from '../../ui_common/pages/keyed_page.tsx';

/**
 * One entry of the table. An optional flag that is left out counts as false, so a section with
 * neither needsAccounts nor needsOwnWindows is offered everywhere, and one without hasOwnHeader
 * gets the common title and padding.
 */
export interface SettingsSection {
  /**
   * Must be unique across all groups and the account section: the page finds the section by it and
   * takes the first match, and it also serves as the React key of the row and of the pane. A new
   * pane is mounted when it changes.
   */
  readonly key: SettingsSectionKey;
  /**
   * Names the row in the list and labels the pane for screen readers unless an inner page is open.
   * It is also the visible heading, except where hasOwnHeader leaves that to the section.
   */
  readonly title: string;
  /**
   * The icon component itself, not an element: the full list renders it as <Icon />, while the
   * side list passes it on to its row.
   */
  readonly icon: typeof SvgIcon;
  /** The rows of the section. Title, scrolling and padding are there already. */
  readonly Page: ComponentType;
  /** Buttons beside the title. */
  readonly Actions?: ComponentType;
  /** Whether the section draws title and buttons itself, and fills its page. */
  readonly hasOwnHeader?: boolean;
  /** Whether the section is left out where the app has no service. */
  readonly needsAccounts?: boolean;
  /** Whether the section is left out where the browser has no small windows. */
  readonly needsOwnWindows?: boolean;
}

/** The sections in their order. A line parts the groups. */
export const settingsGroups: readonly (readonly SettingsSection[])[] = [
  [
    {
      key: 'software',
      title: '软件设置',
      icon: SettingsOutlined,
      Page: fetchedPage(
        async () => (await import('../panes/software_settings_section.tsx')).SoftwareSettingsSection,
      ),
    },
    {
      key: 'cloudSync',
      title: '云同步',
      icon: CloudSyncOutlined,
      Page: fetchedPage(
        async () => (await import('../cloud_sync/cloud_sync_settings_card.tsx')).CloudSyncSettingsCard,
      ),
      needsAccounts: true,
    },
    {
      key: 'appearance',
      title: '外观设置',
      icon: PaletteOutlined,
      Page: fetchedPage(
        async () => (await import('../appearance/appearance_settings_section.tsx')).AppearanceSettingsSection,
      ),
    },
    {
      key: 'calendar',
      title: '日历设置',
      icon: CalendarMonthOutlined,
      Page: fetchedPage(
        async () => (await import('../panes/calendar_settings_section.tsx')).CalendarSettingsSection,
      ),
    },
    {
      key: 'todos',
      title: '待办设置',
      icon: CheckCircleOutlined,
      Page: fetchedPage(async () => (await import('../panes/todo_settings_section.tsx')).TodoSettingsSection),
    },
    {
      key: 'notes',
      title: '便签设置',
      icon: StickyNote2Outlined,
      Page: fetchedPage(
        async () => (await import('../panes/note_list_settings_section.tsx')).NoteListSettingsSection,
      ),
    },
    {
      key: 'trackers',
      title: '追踪设置',
      icon: BarChartRounded,
      Page: fetchedPage(
        async () => (await import('../panes/tracker_list_settings_section.tsx')).TrackerListSettingsSection,
      ),
    },
    {
      key: 'smart',
      title: '智能设置',
      icon: SmartToyOutlined,
      Page: fetchedPage(
        async () => (await import('../panes/smart_settings_section.tsx')).SmartSettingsSection,
      ),
    },
    {
      key: 'reminders',
      title: '声音与提醒',
      icon: NotificationsActiveOutlined,
      Page: fetchedPage(
        async () =>
          (await import('../reminders/notification_settings_section.tsx')).NotificationSettingsSection,
      ),
    },
    {
      key: 'widgets',
      title: '桌面小组件',
      icon: WidgetsOutlined,
      Page: fetchedPage(async () => (await import('../widgets/widget_settings_page.tsx')).WidgetSettingsPage),
      hasOwnHeader: true,
      needsOwnWindows: true,
    },
    {
      key: 'navigation',
      title: '底部导航栏',
      icon: ViewWeekOutlined,
      Page: fetchedPage(
        async () => (await import('./bottom_navigation_settings_page.tsx')).BottomNavigationSettingsPage,
      ),
      Actions: fetchedPage(
        async () => (await import('./bottom_navigation_settings_page.tsx')).RestoreTabsButton,
      ),
    },
    {
      key: 'festivals',
      title: '节日管理',
      icon: CelebrationOutlined,
      Page: fetchedPage(
        async () => (await import('../../special_days/festivals/list/holiday_list_page.tsx')).HolidayListPage,
      ),
      hasOwnHeader: true,
    },
  ],
  [
    {
      key: 'accounts',
      title: '关联与导入',
      icon: LinkRounded,
      Page: fetchedPage(
        async () => (await import('../panes/link_and_import_section.tsx')).LinkAndImportSection,
      ),
      hasOwnHeader: true,
    },
  ],
  [
    {
      key: 'help',
      title: '帮助与反馈',
      icon: HelpOutlineRounded,
      Page: fetchedPage(async () => (await import('./help/help_page.tsx')).HelpPage),
    },
    {
      key: 'about',
      title: '关于软件',
      icon: InfoOutlined,
      Page: fetchedPage(async () => (await import('./about/about_page.tsx')).AboutPage),
    },
  ],
];

/**
 * The groups in one row, in the same order: 12, 1 and 2 sections give 15. Nothing is filtered
 * here, since the needs flags apply to the rows of the lists and not to the lookup by key. The
 * account section is not included, so whoever looks up a key must add it.
 */
export const settingsSections = settingsGroups.flat();

/** The section about the account, which the header of the list opens. */
export const accountSection: SettingsSection = {
  key: 'account',
  title: '账号信息',
  icon: PersonOutlineRounded,
  // Names the account page by its key, so this module needs no import of the page itself. The
  // section pane adds no header of its own, because hasOwnHeader is set.
  Page: () => <KeyedPage pageKey={accountPageKey} />,
  hasOwnHeader: true,
};
