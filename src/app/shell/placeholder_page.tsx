import Typography from '@mui/material/Typography';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import styles from './placeholder_page.module.css';
import { railIcon, tabIcon, tabLabel } from './tab_icons.tsx';

/** Stands behind a tab that has no page yet. */
export function PlaceholderPage({ id }: { readonly id: string }) {
  const Icon = usePhoneLayout() ? tabIcon(id) : railIcon(id);
  return (
    <div className={styles.page}>
      <Icon className={styles.icon} />
      <Typography variant="h6" component="h1">
        {tabLabel(id)}
      </Typography>
    </div>
  );
}
