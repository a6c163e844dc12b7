import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { NewEventButton } from './new_event_button.tsx';
import { UpcomingEventsPage } from './upcoming_events_page.tsx';
import styles from './upcoming_tab_page.module.css';

/** 近期事件 as a tab, with a header of its own. */
export function UpcomingTabPage() {
  return (
    <div className={styles.page}>
      <TabHeader title="近期事件">
        <NewEventButton />
      </TabHeader>
      <UpcomingEventsPage />
    </div>
  );
}
