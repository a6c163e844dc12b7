/*
 * Registers the page for moving or cancelling lessons under its key. The sheet is imported
 * dynamically, so its code loads only when fetched.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { lessonAdjustmentPageKey } from './open_lesson_adjustment.ts';

export const pages = [
  registerPage(lessonAdjustmentPageKey, {
    title: '调课与停课',
    ...{ width: 680, height: 720 },
    fitsContent: true,
    Page: fetchedPage(async () => (await import('./lesson_adjustment_sheet.tsx')).LessonAdjustmentPage),
    hasOwnHeader: true,
  }),
];
