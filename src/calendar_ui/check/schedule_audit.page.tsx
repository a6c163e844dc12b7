/*
 * Registers the schedule check under its key with title and size, while the page component itself
 * is imported only when the loader function runs.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { scheduleAuditPageKey } from './audit_page_key.ts';

const ScheduleAuditPage = fetchedPage(
  async () => (await import('./schedule_audit_page.tsx')).ScheduleAuditPage,
);

export const pages = [
  registerPage(scheduleAuditPageKey, {
    title: '日程检查',
    width: 800,
    height: 660,
    hasOwnHeader: true,
    Page: ScheduleAuditPage,
  }),
];
