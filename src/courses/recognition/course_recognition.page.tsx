/*
 * Registers the course import page under the key that `openPhotoRecognition` opens, with its view
 * behind a dynamic import.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { courseImportPageKey } from './open_photo_recognition.ts';

export const pages = [
  registerPage(courseImportPageKey, {
    title: '识别课程表',
    ...{ width: 760, height: 860 },
    Page: fetchedPage(async () => (await import('./course_import_page.tsx')).CourseImportView),
    hasOwnHeader: true,
  }),
];
