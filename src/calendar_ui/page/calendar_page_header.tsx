/*
 * Draws the bar above the calendar and turns presses on it into calls on the page state or on
 * services looked up by key. The first half steers what is shown, the second pages through time
 * and offers further actions. Those actions are labelled buttons off phones, and on phones a few
 * icons with a menu put together at each press. An embedded calendar has neither these nor the
 * sidebar button.
 */
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import RuleRounded from '@mui/icons-material/RuleRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext, useEffect, useRef } from 'react';
import { searchPageKey, settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { SyncStatusButton } from '../../cloud/ui/sync_status_button.tsx';
import { type ItemSharer, itemSharerKey } from '../../events/operations/item_sharer.ts';
import type { Layer } from '../../ui_common/dialogs/layer.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SplitPaneRow } from '../../ui_common/layout/split_pane_row.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { scheduleAuditPageKey } from '../check/audit_page_key.ts';
import { CalendarSidebar } from '../sidebar/calendar_sidebar.tsx';
import type { CalendarPageState } from './calendar_page.ts';
import styles from './calendar_page_header.module.css';
import { CalendarPageTitle } from './calendar_page_title.tsx';
import { CalendarPager } from './calendar_pager.tsx';
import { CalendarViewSwitcher } from './calendar_view_switcher.tsx';
import { CountBadge, HeaderActionButton } from './header_action_button.tsx';
import type { RegisteredView } from './registered_view.tsx';

interface CalendarPageHeaderProps {
  readonly page: CalendarPageState;
  readonly views: readonly RegisteredView[];
}

/**
 * The callbacks read `page.control` at the press and not while drawing, so the arrows act on the
 * view that is shown at that moment.
 */
export function CalendarPageHeader({ page, views }: CalendarPageHeaderProps) {
  const { embedded = false } = page.props;
  const isOnPhone = usePhoneLayout();
  return (
    <SplitPaneRow
      className={embedded ? `${styles.bar} ${styles.embedded}` : styles.bar}
      firstChild={
        <>
          {!embedded && <SidebarButton page={page} />}
          <CalendarPageTitle page={page} />
          <div className={styles.switcher}>
            <CalendarViewSwitcher
              views={views}
              value={page.viewId}
              onChange={view => page.pickView(view)}
              dense={embedded}
            />
          </div>
        </>
      }
      secondChild={
        <>
          {!embedded && !isOnPhone && <ScheduleActions />}
          <CalendarPager
            previousTooltip="上一页"
            nextTooltip="下一页"
            onPrevious={() => page.control.showPrevious()}
            onToday={() => page.returnToday()}
            onNext={() => page.control.showNext()}
          />
          {!embedded && isOnPhone && <PhoneButtons />}
        </>
      }
    />
  );
}

function ScheduleActions() {
  const services = useContext(ServicesContext);
  // `find` may give no sharer, and then the share button is left out. The audit button does not
  // depend on it.
  const sharer = services.find(itemSharerKey);
  return (
    <>
      <HeaderActionButton
        icon={RuleRounded}
        label="日程检查"
        hint="检查日程冲突与安排"
        onClick={() => services.get(pageOpenerKey).open(scheduleAuditPageKey)}
      />
      {sharer && <ShareButton sharer={sharer} />}
    </>
  );
}

/**
 * Follows the basket in a component of its own, because a hook may not be called conditionally and
 * there may be no sharer. With 3 items picked the hint reads 分享日程（已选3条）.
 */
function ShareButton({ sharer }: { readonly sharer: ItemSharer }) {
  const count = useNotifier(sharer.basket, () => sharer.basket.count);
  return (
    <HeaderActionButton
      icon={ShareOutlined}
      label="分享日程"
      hint={count > 0 ? `分享日程（已选${count}条）` : '分享日程'}
      count={count}
      onClick={() => sharer.shareBasket()}
    />
  );
}

function SidebarButton({ page }: { readonly page: CalendarPageState }) {
  const presenter = useService(presenterKey);
  const button = useRef<HTMLSpanElement>(null);
  const { hasSidebar } = page.layout;
  // `noSsr` has the orientation read from the browser at the first render, without a provisional
  // false that could flip later and run the cleanup below.
  const isLandscape = useMediaQuery('(orientation: landscape)', { noSsr: true });
  // A ref and not state, since the layer is needed only to dismiss it and storing it should redraw
  // nothing. The cleanup below does that when the sidebar comes or goes, when the window is
  // turned, and when the button unmounts.
  const opened = useRef<Layer>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: in a window of another shape it has another place.
  useEffect(() => () => opened.current?.dismiss(), [hasSidebar, isLandscape]);

  // Runs only while the page has no sidebar column; with one, the press folds or unfolds that
  // instead. The code of the sheet is loaded on demand, so the sheet opens after an await.
  async function openSidebar(): Promise<void> {
    const { showPanelSheet } = await import('../../ui_common/side_panel/show_panel_sheet.tsx');
    showPanelSheet(presenter, '日历', () => <CalendarSidebar form="popover" />, {
      anchor: button.current,
      maxWidth: 280,
    });
    // Read right after the call with no await between, so no other code can add a layer in the
    // meantime. This relies on the sheet being the last layer by then.
    opened.current = presenter.layers.at(-1);
  }

  return (
    <span ref={button} className={styles.sidebarButton}>
      <SideBarToggleButton
        menuMode={!hasSidebar}
        collapsed={page.isSidebarFolded}
        onClick={() => (hasSidebar ? page.toggleSidebar() : openSidebar())}
      />
    </span>
  );
}

/** Further buttons of the header. Phones have no rail that leads there, and room for few of them. */
function PhoneButtons() {
  const services = useContext(ServicesContext);
  const pages = services.get(pageOpenerKey);
  const usage = services.get(usageEventsKey);
  const sharer = services.find(itemSharerKey);

  function openSearch(): void {
    usage.record('client_action', { action: 'action_search_open', module: 'calendar' });
    pages.open(searchPageKey);
  }

  // Each entry carries a function as its `value`. The menu hands back that of the chosen entry,
  // which runs only after the menu has resolved; without a choice nothing runs.
  async function openMenu(button: HTMLElement): Promise<void> {
    // Read at the press, so the label has the count of that moment: with 2 picked it is 分享日程（2）.
    // Without a sharer it is 0, and the entry is filtered out below.
    const count = sharer?.basket.count ?? 0;
    const entries = [
      {
        label: '日程检查',
        icon: RuleRounded,
        value: () => pages.open(scheduleAuditPageKey),
        isOffered: pages.canOpen(scheduleAuditPageKey),
      },
      {
        label: count > 0 ? `分享日程（${count}）` : '分享日程',
        icon: ShareOutlined,
        value: () => sharer?.shareBasket(),
        isOffered: sharer !== null,
      },
      {
        label: '设置',
        icon: SettingsOutlined,
        value: () => pages.open(settingsPageKey),
        isOffered: pages.canOpen(settingsPageKey),
      },
    ];
    const offered = entries.filter(({ isOffered }) => isOffered);
    const open = await services
      .get(presenterKey)
      .showAnchoredMenu([{ entries: offered }], button, { width: 160 });
    open?.();
  }

  return (
    <>
      <SyncStatusButton />
      {pages.canOpen(searchPageKey) && (
        <CvAppBarActionButton
          icon={<SearchRounded />}
          tooltip="搜索"
          density="compact"
          onClick={openSearch}
        />
      )}
      {sharer ? <CountingMenuButton sharer={sharer} onOpen={openMenu} /> : <MenuButton onOpen={openMenu} />}
    </>
  );
}

interface MenuButtonProps {
  readonly onOpen: (button: HTMLElement) => void;
  /** How many items are picked for sharing. */
  readonly count?: number;
}

/**
 * The pressed element is passed on as the anchor of the menu. It is taken from the event at once,
 * because `currentTarget` is cleared after dispatch.
 */
function MenuButton({ onOpen, count = 0 }: MenuButtonProps) {
  return (
    <CvAppBarActionButton
      icon={
        <CountBadge count={count}>
          <MoreVertRounded />
        </CountBadge>
      }
      tooltip={count > 0 ? `更多日程操作（已选${count}条）` : '更多日程操作'}
      aria-haspopup="menu"
      density="compact"
      onClick={event => onOpen(event.currentTarget)}
    />
  );
}

/**
 * Follows the basket where there is a sharer. Without one the plain button is drawn, whose count
 * stays 0.
 */
function CountingMenuButton({ sharer, ...props }: MenuButtonProps & { readonly sharer: ItemSharer }) {
  const count = useNotifier(sharer.basket, () => sharer.basket.count);
  return <MenuButton {...props} count={count} />;
}
