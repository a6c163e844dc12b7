import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import styles from './placeholder_page.module.css';

/** The page behind a tab that has none yet. */
export function PlaceholderPage({ id }: { readonly id: string }) {
  const Icon = tabIcon(id);
  return (
    <div className={styles.page}>
      <TabHeader title={tabLabel(id)} />
      <Icon className={styles.icon} />
    </div>
  );
}
