import SearchRounded from '@mui/icons-material/SearchRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { useRef } from 'react';
import { searchPageKey, settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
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

  function openSidebar(): void {
    const isLow = window.innerHeight < 480;
    void presenter.showAdaptiveFormSheet<never>('日历', () => <CalendarSidebar form="popover" />, {
      anchor: button.current ?? undefined,
      isPopoverOnPhones: isLow,
      isTitleHidden: true,
      maxWidth: 280,
    });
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

const phoneButtons = [
  { pageKey: searchPageKey, tooltip: '搜索', Icon: SearchRounded },
  { pageKey: settingsPageKey, tooltip: '设置', Icon: SettingsOutlined },
];

/** Phones have no rail that leads there. */
function PhoneButtons() {
  const pages = useService(pageOpenerKey);
  return phoneButtons.map(
    ({ pageKey, tooltip, Icon }) =>
      pages.canOpen(pageKey) && (
        <CvAppBarActionButton
          key={tooltip}
          icon={<Icon />}
          tooltip={tooltip}
          density="compact"
          onClick={() => pages.open(pageKey)}
        />
      ),
  );
}
