/*
 * Registers the licenses page under its key with a title and a size, and keeps its component
 * behind a dynamic import.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { licensesPageKey } from './licenses_page_key.ts';

const LicensesPage = fetchedPage(async () => (await import('./licenses_page.tsx')).LicensesPage);

export const pages = [
  registerPage(licensesPageKey, { title: '开源许可', width: 560, height: 640, Page: LicensesPage }),
];
