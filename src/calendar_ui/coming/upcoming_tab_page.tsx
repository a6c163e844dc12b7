import { UpcomingEventsPage } from './upcoming_events_page.tsx';
import styles from './upcoming_tab_page.module.css';

/** The list as a tab, with a head of its own. */
export function UpcomingTabPage() {
  return (
    <div className={styles.page}>
      <h1 className={styles.title}>近期事件</h1>
      <UpcomingEventsPage />
    </div>
  );
}
