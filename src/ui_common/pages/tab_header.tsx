import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import type { ReactNode } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useService } from '../state/services_context.tsx';
import styles from './tab_header.module.css';

/** The head of a page that the home page shows as a tab. A title, or what switches its views, stands in the middle. */
export function TabHeader({ children }: { readonly children: ReactNode }) {
  const pages = useService(pageOpenerKey);
  // Beside a wide page the rail has this button.
  const hasSettings = usePhoneLayout() && pages.canOpen(settingsPageKey);
  return (
    <header className={styles.header}>
      {hasSettings && (
        <CvAppBarActionButton
          icon={<SettingsOutlined />}
          tooltip="设置"
          size={44}
          onClick={() => pages.open(settingsPageKey)}
        />
      )}
      {typeof children === 'string' ? <h1>{children}</h1> : <div className={styles.title}>{children}</div>}
    </header>
  );
}
