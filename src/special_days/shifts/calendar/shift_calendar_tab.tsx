import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { settingsPageKey } from '../../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { usePhoneLayout } from '../../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { ManagePlansButton } from './manage_plans_button.tsx';
import { ShiftCalendarPage } from './shift_calendar_page.tsx';
import styles from './shift_calendar_tab.module.css';

/** The page as a tab, with a head of its own. */
export function ShiftCalendarTab() {
  const pages = useService(pageOpenerKey);
  // Beside a wide page the rail has this button.
  const hasSettings = usePhoneLayout() && pages.canOpen(settingsPageKey);
  return (
    <>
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
        <h1>排班日历</h1>
        <ManagePlansButton />
      </header>
      <ShiftCalendarPage input={{}} />
    </>
  );
}
