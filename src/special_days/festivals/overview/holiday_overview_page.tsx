import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import TuneRounded from '@mui/icons-material/TuneRounded';
import { useState } from 'react';
import { settingsPageKey } from '../../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { usePhoneLayout } from '../../../ui_common/look/use_phone_layout.tsx';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SlidingSegmentedTabs } from '../../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabController } from '../../../ui_common/segments/tab_controller.ts';
import { TabPages } from '../../../ui_common/segments/tab_pages.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { HolidayScheduleTab } from '../days_off/holiday_schedule_tab.tsx';
import { type HolidaySection, holidayListPageKey, holidaySections } from '../festival_pages.ts';
import styles from './holiday_overview_page.module.css';
import { SolarTermsTab } from './solar_terms_tab.tsx';
import { UpcomingFestivalsList } from './upcoming_festivals_list.tsx';

const tabs = [
  { label: '节日', icon: CelebrationOutlined, content: <UpcomingFestivalsList /> },
  { label: '节气', icon: SpaOutlined, content: <SolarTermsTab /> },
  { label: '节假日', icon: EventNoteOutlined, content: <HolidayScheduleTab /> },
];

/** What the year brings: festivals, solar terms and the statutory days off. */
export function HolidayOverviewPage({ input }: { readonly input: HolidaySection }) {
  const [controller] = useState(() => new TabController(holidaySections.indexOf(input)));
  return (
    <div className={styles.page}>
      <PageHeader title={<SlidingSegmentedTabs label="节日节气" controller={controller} tabs={tabs} />}>
        <ManageFestivalsButton />
      </PageHeader>
      <TabPages controller={controller} pages={tabs} />
    </div>
  );
}

/** The page as a tab, with a head of its own. */
export function HolidayOverviewTab() {
  const [controller] = useState(() => new TabController());
  const pages = useService(pageOpenerKey);
  // Beside a wide page the rail has this button.
  const hasSettings = usePhoneLayout() && pages.canOpen(settingsPageKey);
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        {hasSettings && (
          <CvAppBarActionButton
            icon={<SettingsOutlined />}
            tooltip="设置"
            size={44}
            edge="start"
            onClick={() => pages.open(settingsPageKey)}
          />
        )}
        <SlidingSegmentedTabs label="节日节气" controller={controller} tabs={tabs} />
        <ManageFestivalsButton />
      </header>
      <TabPages controller={controller} pages={tabs} />
    </div>
  );
}

function ManageFestivalsButton() {
  const pages = useService(pageOpenerKey);
  return (
    <CvAppBarActionButton
      icon={<TuneRounded />}
      tooltip="管理节日"
      size={44}
      iconSize={24}
      onClick={() => pages.open(holidayListPageKey)}
    />
  );
}
