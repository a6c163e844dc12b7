import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './placeholder_page.module.css';
import { railIcon, tabIcon, tabLabel } from './tab_icons.tsx';

/** Stands behind a tab that has no page yet. */
export function PlaceholderPage({ id }: { readonly id: string }) {
  const pages = useService(pageOpenerKey);
  const isPhone = usePhoneLayout();
  const Icon = isPhone ? tabIcon(id) : railIcon(id);
  return (
    <div className={styles.page}>
      {isPhone && (
        <IconButton className={styles.settings} aria-label="设置" onClick={() => pages.open(settingsPageKey)}>
          <SettingsOutlined />
        </IconButton>
      )}
      <Icon className={styles.icon} />
      <Typography variant="h6" component="h1">
        {tabLabel(id)}
      </Typography>
    </div>
  );
}
