/*
 * Registers the time progress page under its key, with the page's module imported only when the
 * function given to `fetchedPage` runs.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { timeProgressPageKey } from './time_progress_page_key.ts';

const TimeProgressPage = fetchedPage(async () => (await import('./time_progress_page.tsx')).TimeProgressPage);

export const pages = [
  registerPage(timeProgressPageKey, { title: '时间进度', ...toolPageSize, Page: TimeProgressPage }),
];
