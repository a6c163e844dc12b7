/*
 * Registers the page on which a course file is looked at before it goes in, and leaves its
 * component to a dynamic import.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { courseFileImportPageKey } from './open_course_file_import.ts';

export const pages = [
  registerPage(courseFileImportPageKey, {
    title: '导入课程表',
    ...{ width: 1040, height: 820 },
    Page: fetchedPage(async () => (await import('./course_file_import_sheet.tsx')).CourseFileImportPage),
    hasOwnHeader: true,
  }),
];
