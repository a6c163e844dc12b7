import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import RuleRounded from '@mui/icons-material/RuleRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import useMediaQuery from '@mui/material/useMediaQuery';
import { useEffect, useRef } from 'react';
import { searchPageKey, settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { Layer } from '../../ui_common/dialogs/layer.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import { showPanelSheet } from '../../ui_common/side_panel/show_panel_sheet.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { scheduleAuditPageKey } from '../check/audit_page_key.ts';
import { ScheduleAuditButton } from '../check/schedule_audit_button.tsx';
import { CalendarSidebar } from '../sidebar/calendar_sidebar.tsx';
import type { CalendarPageState } from './calendar_page.ts';
import styles from './calendar_page_header.module.css';
import { CalendarPageTitle } from './calendar_page_title.tsx';
import { CalendarPager } from './calendar_pager.tsx';
import { CalendarViewSwitcher } from './calendar_view_switcher.tsx';
import type { RegisteredView } from './registered_view.tsx';

interface CalendarPageHeaderProps {
  readonly page: CalendarPageState;
  readonly views: readonly RegisteredView[];
}

export function CalendarPageHeader({ page, views }: CalendarPageHeaderProps) {
  const { embedded = false } = page.props;
  const isOnPhone = usePhoneLayout();
  return (
    <header className={embedded ? `${styles.bar} ${styles.embedded}` : styles.bar}>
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
      {!embedded && !isOnPhone && <ScheduleAuditButton />}
      <CalendarPager
        previousTooltip="上一页"
        nextTooltip="下一页"
        onPrevious={() => page.control.showPrevious()}
        onToday={() => page.returnToday()}
        onNext={() => page.control.showNext()}
      />
      {!embedded && isOnPhone && <PhoneButtons />}
    </header>
  );
}

function SidebarButton({ page }: { readonly page: CalendarPageState }) {
  const presenter = useService(presenterKey);
  const button = useRef<HTMLSpanElement>(null);
  const { hasSidebar } = page.layout;
  const isLandscape = useMediaQuery('(orientation: landscape)', { noSsr: true });
  const opened = useRef<Layer>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: in a window of another shape it has another place.
  useEffect(() => () => opened.current?.dismiss(), [hasSidebar, isLandscape]);

  function openSidebar(): void {
    showPanelSheet(presenter, '日历', () => <CalendarSidebar form="popover" />, {
      anchor: button.current,
      maxWidth: 280,
    });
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

/** Phones have no rail that leads there, and room for two buttons. */
function PhoneButtons() {
  const pages = useService(pageOpenerKey);
  const presenter = useService(presenterKey);
  const usage = useService(usageEventsKey);

  function openSearch(): void {
    usage.record('client_action', { action: 'action_search_open', module: 'calendar' });
    pages.open(searchPageKey);
  }

  async function openMenu(button: HTMLElement): Promise<void> {
    const entries = [
      { label: '日程检查', icon: RuleRounded, value: scheduleAuditPageKey },
      { label: '设置', icon: SettingsOutlined, value: settingsPageKey },
    ];
    const offered = entries.filter(({ value }) => pages.canOpen(value));
    const pageKey = await presenter.showAnchoredMenu([{ entries: offered }], button, { width: 160 });
    if (pageKey) pages.open(pageKey);
  }

  return (
    <>
      {pages.canOpen(searchPageKey) && (
        <CvAppBarActionButton
          icon={<SearchRounded />}
          tooltip="搜索"
          density="compact"
          onClick={openSearch}
        />
      )}
      <CvAppBarActionButton
        icon={<MoreVertRounded />}
        tooltip="更多操作"
        aria-haspopup="menu"
        density="compact"
        onClick={event => openMenu(event.currentTarget)}
      />
    </>
  );
}
