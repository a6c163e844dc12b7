/*
 * Registers the export page under its key, with its component behind a dynamic import that runs
 * when the page is fetched.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { courseExportPageKey } from './open_course_export.ts';

export const pages = [
  registerPage(courseExportPageKey, {
    title: '导出课程表',
    ...{ width: 1180, height: 860 },
    Page: fetchedPage(async () => (await import('./course_export_sheet.tsx')).CourseExportPage),
    hasOwnHeader: true,
  }),
];
