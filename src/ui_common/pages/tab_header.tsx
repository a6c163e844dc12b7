import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import type { ReactNode } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { useService } from '../state/services_context.tsx';
import styles from './tab_header.module.css';

interface TabHeaderProps {
  /** A text, or what switches the views of the page. */
  readonly title: ReactNode;
  /** Buttons beside the title. */
  readonly children?: ReactNode;
}

/** The head of a page that the home page shows as a tab, in place of a `PageHeader`. */
export function TabHeader({ title, children }: TabHeaderProps) {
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
      {typeof title === 'string' ? <h1>{title}</h1> : <div className={styles.title}>{title}</div>}
      {(children || hasSettings) && <div className={styles.buttons}>{children}</div>}
    </header>
  );
}
