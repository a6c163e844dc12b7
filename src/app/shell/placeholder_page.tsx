import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { railIcon, tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import styles from './placeholder_page.module.css';

/** Stands behind a tab that has no page yet. */
export function PlaceholderPage({ id }: { readonly id: string }) {
  const Icon = usePhoneLayout() ? tabIcon(id) : railIcon(id);
  return (
    <div className={styles.page}>
      <TabHeader title={tabLabel(id)} />
      <Icon className={styles.icon} />
    </div>
  );
}
