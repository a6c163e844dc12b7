/*
 * Registers the page of the course form with its title and size. The import stands inside a
 * function, so registering does not load the form.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { courseEditorPageKey, courseEditorTitle } from './open_course_editor.ts';

export const pages = [
  registerPage(courseEditorPageKey, {
    title: courseEditorTitle,
    ...{ width: 720, height: 850 },
    Page: fetchedPage(async () => (await import('./course_editor_page.tsx')).CourseEditorPage),
    hasOwnHeader: true,
  }),
];
