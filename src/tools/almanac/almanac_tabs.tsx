import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { AlmanacDetailPage } from './almanac_detail_page.tsx';
import styles from './almanac_tabs.module.css';
import { AuspiciousDayPickerPage } from './lucky_day_picker_page.tsx';

export function AlmanacDetailTab() {
  const { clock } = useService(deviceKey);
  const [today] = useState(() => clock.today);
  return (
    <>
      <TabHeader title="黄历详情" />
      <AlmanacDetailPage date={today} />
    </>
  );
}

export function AuspiciousTab() {
  return (
    <>
      <TabHeader title="择吉日" />
      <AuspiciousDayPickerPage startDate={null} />
    </>
  );
}

/** A phone may have no other way to the settings. */
function TabHeader({ title }: { readonly title: string }) {
  const pages = useService(pageOpenerKey);
  return (
    <header className={styles.header}>
      {pages.canOpen(settingsPageKey) && (
        <CvAppBarActionButton
          icon={<SettingsOutlined />}
          tooltip="设置"
          onClick={() => pages.open(settingsPageKey)}
        />
      )}
      <h1>{title}</h1>
    </header>
  );
}
