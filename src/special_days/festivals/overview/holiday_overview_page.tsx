/*
 * Shows festivals, solar terms and days off as three sections under one header. A single
 * TabController links the segmented tabs in the header with the pages below, so both follow the
 * same index. The component serves as a page that opens at a given section and, through
 * HolidayOverviewTab, as a tab that starts with the festivals; the two differ in their header.
 */
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import TuneRounded from '@mui/icons-material/TuneRounded';
import { useState } from 'react';
import { settingsPageKey } from '../../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { TabHeader } from '../../../ui_common/pages/tab_header.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SlidingSegmentedTabs } from '../../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabController } from '../../../ui_common/segments/tab_controller.ts';
import { TabPages } from '../../../ui_common/segments/tab_pages.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { HolidayScheduleTab } from '../days_off/holiday_schedule_tab.tsx';
import { type HolidaySection, holidaySections } from '../festival_pages.ts';
import styles from './holiday_overview_page.module.css';
import { SolarTermsTab } from './solar_terms_tab.tsx';
import { UpcomingFestivalsList } from './upcoming_festivals_list.tsx';

/**
 * The order must match holidaySections, since a section is found by its index there: solarTerms
 * has index 1 and so opens the second entry.
 */
const tabs = [
  { label: '节日', icon: CelebrationOutlined, content: <UpcomingFestivalsList /> },
  { label: '节气', icon: SpaOutlined, content: <SolarTermsTab /> },
  { label: '节假日', icon: EventNoteOutlined, content: <HolidayScheduleTab /> },
];

interface HolidayOverviewPageProps {
  readonly input: HolidaySection;
  readonly isTab?: boolean;
}

/** All that the year brings: festivals, solar terms and the statutory days off. */
export function HolidayOverviewPage({ input, isTab = false }: HolidayOverviewPageProps) {
  // The controller is created once and kept across renders, so the chosen tab survives them. A
  // later change of input therefore does not move it.
  const [controller] = useState(() => new TabController(holidaySections.indexOf(input)));
  const Header = isTab ? TabHeader : PageHeader;
  return (
    <div className={styles.page}>
      <Header title={<SlidingSegmentedTabs label="节日节气" controller={controller} tabs={tabs} />}>
        <ManageFestivalsButton />
      </Header>
      <TabPages controller={controller} pages={tabs} />
    </div>
  );
}

export function HolidayOverviewTab() {
  return <HolidayOverviewPage input="festivals" isTab />;
}

/**
 * Leads to the settings page, opened with festivals as its input, and does not open the list for
 * managing them directly.
 */
function ManageFestivalsButton() {
  const pages = useService(pageOpenerKey);
  return (
    <CvAppBarActionButton
      icon={<TuneRounded />}
      tooltip="管理节日"
      size={44}
      onClick={() => pages.open(settingsPageKey, 'festivals')}
    />
  );
}
