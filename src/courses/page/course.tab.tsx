/*
 * Registers the timetable as a tab whose page is imported when first fetched; adding a course goes
 * through shownTimetableKey, so it needs no page yet.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { addCourse, shownTimetableKey } from './shown_timetable.ts';

const fetchPage = async () => (await import('./timetable_page.tsx')).TimetablePage;

/** The tab 课程表. */
export const tab: RegisteredTab = {
  id: 'course',
  Page: fetchedPage(fetchPage),
  fetchPage,
  create: services => addCourse(services.get(shownTimetableKey)),
  // Does nothing while no page is shown.
  returnToStart: services => services.get(shownTimetableKey).page?.goToToday(),
};
