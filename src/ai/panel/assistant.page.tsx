/*
 * Registers the assistant's page with its title and size, and fetches its code by a dynamic import
 * rather than with this list.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { modulePageKey } from './module_page_key.ts';

export const pages = [
  registerPage(modulePageKey, {
    title: tabLabel,
    width: 520,
    height: 640,
    Page: fetchedPage(async () => (await import('./module_page.tsx')).ModulePage),
  }),
];
