/*
 * Shows a sheet of coloured tiles in titled groups and carries out the one that is chosen. The
 * tiles are constant data: each brings a test that decides whether it is offered and an action to
 * run, and both receive the services they need as arguments. `showSideMenu` opens the sheet and
 * waits, `SideMenu` filters the groups and reports the pressed tile, and the sheet ends with that
 * tile as its result. Only then does the tile's action run, so the menu itself opens no page.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import CloudOutlined from '@mui/icons-material/CloudOutlined';
import ConfirmationNumberOutlined from '@mui/icons-material/ConfirmationNumberOutlined';
import DashboardCustomizeOutlined from '@mui/icons-material/DashboardCustomizeOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import GridViewOutlined from '@mui/icons-material/GridViewOutlined';
import IosShareOutlined from '@mui/icons-material/IosShareOutlined';
import LinkRounded from '@mui/icons-material/LinkRounded';
import ManageSearchRounded from '@mui/icons-material/ManageSearchRounded';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import ViewColumnOutlined from '@mui/icons-material/ViewColumnOutlined';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import WidgetsOutlined from '@mui/icons-material/WidgetsOutlined';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import type SvgIcon from '@mui/material/SvgIcon';
import { type CSSProperties, useContext } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { settingsPageKey, toolsPageKey } from '../../app_state/main_pages.ts';
import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { defaultNavigationTabs, type NavigationTabId } from '../../app_state/settings/navigation_tabs.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { cyclePageKey } from '../../cycle/page/cycle_pages.ts';
import { itemSharerKey } from '../../events/operations/item_sharer.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey } from '../../special_days/festivals/festival_pages.ts';
import { shiftCalendarPageKey } from '../../special_days/shifts/shift_pages.ts';
import { AccountLink } from '../../ui_common/account/account_link.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { areOwnWindowsOffered } from '../../ui_common/own_window/open_own_window.tsx';
import { tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { weatherPageKey } from '../../weather/page/weather_pages.ts';
import { upcomingPageKey } from '../coming/upcoming_page_key.ts';
import { ticketCalendarPageKey } from '../tickets/ticket_pages.ts';
import { almanacDetailPageKey, dateCalculatorPageKey, luckyDaysPageKey } from './almanac_pages.ts';
import { arrangedCardsKey } from './arranged_cards.ts';
import styles from './side_menu.module.css';

/**
 * Tiles are created when the module loads, before there is a page opener or a date. Anything that
 * depends on the running app must therefore be read inside `canOpen` or `open`, not while the
 * object is built.
 */
interface SideMenuTile {
  /**
   * Also serves as the React key of the button, so two tiles of one section must not share a
   * label.
   */
  readonly label: string;
  readonly icon: typeof SvgIcon;
  /**
   * Handed to the stylesheet as the custom property `--tile`, so another CSS variable works here
   * as well as a hex colour.
   */
  readonly color: string;
  /** Whether the tile is offered. `tabIds` are the tabs that have a place on the screen already. */
  readonly canOpen: (pages: PageOpener, tabIds: readonly string[], services: Services) => boolean;
  /**
   * Called after the sheet has delivered its result, and only for a tile whose `canOpen` was true
   * when the menu was drawn. `date` is the day given to `showSideMenu`.
   */
  readonly open: (pages: PageOpener, date: DateTime, services: Services) => void;
}

/** The tile of a tab, for users who have taken it off the phone's bar. */
function tabTile(id: NavigationTabId, color: string): SideMenuTile {
  return {
    label: tabLabel(id),
    icon: tabIcon(id),
    color,
    canOpen: (_, tabIds) => !tabIds.includes(id),
    // `openTab` is optional on the opener. Where it is absent, choosing the tile closes the menu
    // and does nothing more.
    open: pages => pages.openTab?.(id),
  };
}

/** The tiles in their groups. Those that have no page yet are not offered. */
const sections: readonly { readonly title: string; readonly tiles: readonly SideMenuTile[] }[] = [
  {
    title: '欢迎使用',
    tiles: [
      {
        label: 'Corvi助手',
        icon: AutoAwesomeRounded,
        color: '#448aff',
        // Read whenever the menu renders, so the tile follows the state of the assistant at that
        // time and not at the time the module was loaded.
        canOpen: (_pages, _tabIds, services) => services.get(assistantEntryKey).isOffered.value,
        open: (_pages, _date, services) => services.get(assistantEntryKey).showAIPopover(),
      },
      {
        label: '生日',
        icon: CakeOutlined,
        color: '#ff4081',
        // This tile and the next two test the same page key, so they are offered or left out
        // together. They differ only in the argument that `open` passes on.
        canOpen: pages => pages.canOpen(specialDaysPageKey),
        open: pages => pages.open(specialDaysPageKey, 'birthday'),
      },
      {
        label: '纪念日',
        icon: FavoriteBorder,
        color: '#ff5722',
        canOpen: pages => pages.canOpen(specialDaysPageKey),
        open: pages => pages.open(specialDaysPageKey, 'anniversary'),
      },
      {
        label: '倒数日',
        icon: TimerOutlined,
        color: '#009688',
        canOpen: pages => pages.canOpen(specialDaysPageKey),
        open: pages => pages.open(specialDaysPageKey, 'countdown'),
      },
    ],
  },
  {
    title: '常用工具',
    tiles: [
      {
        label: '课程表',
        icon: SchoolOutlined,
        color: '#673ab7',
        // Unlike the tiles made by `tabTile`, this one ignores `tabIds` and is offered even when
        // the tab is on the screen. It also keeps its section from ever being empty.
        canOpen: () => true,
        open: pages => pages.openTab?.('course'),
      },
      tabTile('calendar', '#3f51b5'),
      tabTile('todo', '#4caf50'),
      tabTile('note', '#ffc107'),
      tabTile('record', '#607d8b'),
      {
        label: '日程分享',
        icon: IosShareOutlined,
        color: '#448aff',
        // `find` lets the sharer be absent and answers null then, in which case the tile is
        // hidden. The `get` in `open` is thus reached only after a sharer was found.
        canOpen: (_pages, _tabIds, services) => services.find(itemSharerKey) !== null,
        open: (_pages, _date, services) => services.get(itemSharerKey).chooseItems(),
      },
      {
        label: '分享管理',
        icon: ManageSearchRounded,
        color: '#009688',
        canOpen: (_pages, _tabIds, services) => services.find(itemSharerKey) !== null,
        open: (_pages, _date, services) => services.get(itemSharerKey).openShareCenter(),
      },
      {
        label: '排班日历',
        icon: WorkHistoryOutlined,
        color: '#9c27b0',
        canOpen: pages => pages.canOpen(shiftCalendarPageKey),
        open: pages => pages.open(shiftCalendarPageKey, {}),
      },
      {
        label: '生理周期',
        icon: WaterDropOutlined,
        color: '#ff4081',
        canOpen: pages => pages.canOpen(cyclePageKey),
        open: pages => pages.open(cyclePageKey, null),
      },
      {
        label: '抢票日历',
        icon: ConfirmationNumberOutlined,
        color: '#d93330',
        canOpen: pages => pages.canOpen(ticketCalendarPageKey),
        open: pages => pages.open(ticketCalendarPageKey),
      },
      {
        label: '近期事件',
        icon: EventNoteOutlined,
        color: '#3f51b5',
        canOpen: pages => pages.canOpen(upcomingPageKey),
        open: pages => pages.open(upcomingPageKey),
      },
      {
        label: '节日',
        icon: CelebrationOutlined,
        color: '#f44336',
        // Three tiles lead to the same overview page and hang on the same test. The argument, such
        // as 'festivals' or 'solarTerms', tells them apart, so a new one must use a value that the
        // page key accepts.
        canOpen: pages => pages.canOpen(holidayOverviewPageKey),
        open: pages => pages.open(holidayOverviewPageKey, 'festivals'),
      },
      {
        label: '节气',
        icon: SpaOutlined,
        color: '#4caf50',
        canOpen: pages => pages.canOpen(holidayOverviewPageKey),
        open: pages => pages.open(holidayOverviewPageKey, 'solarTerms'),
      },
      {
        label: '节假日',
        icon: EventNoteOutlined,
        color: '#673ab7',
        canOpen: pages => pages.canOpen(holidayOverviewPageKey),
        open: pages => pages.open(holidayOverviewPageKey, 'daysOff'),
      },
      {
        label: '天气预报',
        icon: CloudOutlined,
        color: '#00bcd4',
        canOpen: pages => pages.canOpen(weatherPageKey),
        open: pages => pages.open(weatherPageKey),
      },
      {
        label: '老黄历',
        icon: MenuBookOutlined,
        color: '#ad1457',
        canOpen: pages => pages.canOpen(almanacDetailPageKey),
        // The only tile that uses the date: it opens the page for the day the menu was called
        // with. The others leave that argument out or name it with an underscore.
        open: (pages, date) => pages.open(almanacDetailPageKey, date),
      },
      {
        label: '择吉日',
        icon: CalendarMonth,
        color: '#ff9800',
        canOpen: pages => pages.canOpen(luckyDaysPageKey),
        open: pages => pages.open(luckyDaysPageKey, null),
      },
      {
        label: '日期计算',
        icon: CalculateOutlined,
        color: '#2196f3',
        canOpen: pages => pages.canOpen(dateCalculatorPageKey),
        open: pages => pages.open(dateCalculatorPageKey),
      },
      {
        label: '工具箱',
        icon: GridViewOutlined,
        color: '#009688',
        canOpen: pages => pages.canOpen(toolsPageKey),
        open: pages => pages.open(toolsPageKey),
      },
    ],
  },
  {
    title: '管理设置',
    tiles: [
      {
        label: '关联与导入',
        icon: LinkRounded,
        color: '#00bcd4',
        // Four tiles of this section open the settings page, each with the name of a different
        // part of it. They all need the settings page to be available, and the one for widgets has
        // a further condition.
        canOpen: pages => pages.canOpen(settingsPageKey),
        open: pages => pages.open(settingsPageKey, 'accounts'),
      },
      {
        label: '节日管理',
        icon: CelebrationOutlined,
        color: '#ff4081',
        canOpen: pages => pages.canOpen(settingsPageKey),
        open: pages => pages.open(settingsPageKey, 'festivals'),
      },
      {
        label: '卡片管理',
        icon: DashboardCustomizeOutlined,
        color: 'var(--cv-accent)',
        // Needs no page, because it only switches the arranged cards into editing. For that reason
        // it is offered everywhere, and this section always has at least one tile.
        canOpen: () => true,
        open: (_pages, _date, services) => services.get(arrangedCardsKey).setEditing(true),
      },
      {
        label: '桌面小组件',
        icon: WidgetsOutlined,
        color: '#4caf50',
        // Both conditions must hold: the settings page can be opened, and the app offers windows
        // of its own here. `canOpen` is asked first, so the second test is skipped when there is
        // no settings page.
        canOpen: pages => pages.canOpen(settingsPageKey) && areOwnWindowsOffered(),
        open: pages => pages.open(settingsPageKey, 'widgets'),
      },
      {
        label: '导航栏',
        icon: ViewColumnOutlined,
        color: '#607d8b',
        canOpen: pages => pages.canOpen(settingsPageKey),
        open: pages => pages.open(settingsPageKey, 'navigation'),
      },
    ],
  },
];

/** The way from the month to all other pages. */
export async function showSideMenu(services: Services, date: DateTime, anchor: Anchor): Promise<void> {
  // The same opener is used to test the tiles and, after the wait, to open the chosen one, so both
  // steps go by the same set of pages.
  const pages = services.get(pageOpenerKey);
  // The promise resolves with whatever is passed to `close`. A press on the account link passes
  // null, and a press on a tile passes the tile itself.
  const tile = await services.get(presenterKey).showAdaptiveFormSheet<SideMenuTile>(
    '菜单',
    close => (
      <>
        <AccountLink onClick={() => close(null)} />
        <SideMenu pages={pages} onChoose={tile => close(tile)} />
      </>
    ),
    { anchor, isTitleHidden: true, maxWidth: 360 },
  );
  // Running this after the wait keeps the order right: the menu gives its result first, and a page
  // or dialog opened by the tile comes second. When nothing was chosen, nothing is opened.
  tile?.open(pages, date, services);
}

interface SideMenuProps {
  readonly pages: PageOpener;
  /**
   * Reports the tile without opening it. The caller closes the sheet with it and runs its action
   * later.
   */
  readonly onChoose: (tile: SideMenuTile) => void;
}

/**
 * Draws the groups in the order of `sections`, and within them the tiles that pass their test. It
 * returns an array of elements, which is why each section carries its title as key; titles must
 * therefore differ from one another.
 */
function SideMenu({ pages, onChoose }: SideMenuProps) {
  const services = useContext(ServicesContext);
  const { mobileNavTabs } = services.get(appSettingsKey);
  // On a phone the user decides which tabs are on the bar, so a tab taken off it turns up here as
  // a tile. Other layouts are compared with the default tabs. The hook stands in the condition and
  // so runs on each render, as React requires.
  const tabIds = usePhoneLayout() ? mobileNavTabs : defaultNavigationTabs;
  return sections.map(({ title, tiles }) => {
    // The tests run anew on each render, and filtering keeps the order in which the tiles are
    // written.
    const offered = tiles.filter(tile => tile.canOpen(pages, tabIds, services));
    // Avoids a heading with nothing below it. This can happen to the first section when there is
    // neither an assistant nor a page for special days; the other two each hold a tile that is
    // always offered.
    if (offered.length === 0) return null;
    return (
      <section key={title} className={styles.section}>
        <h2>{title}</h2>
        <div className={styles.tiles}>
          {offered.map(tile => (
            <ButtonBase
              key={tile.label}
              className={styles.tile}
              style={{ '--tile': tile.color } as CSSProperties}
              onClick={() => onChoose(tile)}
            >
              <span>
                <tile.icon />
              </span>
              {tile.label}
            </ButtonBase>
          ))}
        </div>
      </section>
    );
  });
}
