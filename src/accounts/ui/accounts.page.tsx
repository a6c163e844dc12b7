/*
 * Registers the three account pages under their keys, with title and size. Each component stands
 * behind its own dynamic import inside fetchedPage, so this list can be loaded without the code of
 * the pages. Whoever opens a page needs only its key and input.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { accountFormPageKey, addAccountPageKey, unsentChangesPageKey } from './account_pages.ts';

export const pages = [
  registerPage(addAccountPageKey, {
    title: '添加第三方账号',
    ...{ width: 420, height: 640 },
    Page: fetchedPage(async () => (await import('./select_account_list_widget.tsx')).AddAccountPage),
  }),
  registerPage(accountFormPageKey, {
    title: '日历账号',
    ...{ width: 420, height: 480 },
    Page: fetchedPage(async () => (await import('./account_form.tsx')).CalendarAccountForm),
    hasOwnHeader: true,
  }),
  registerPage(unsentChangesPageKey, {
    title: '未同步的更改',
    ...{ width: 420, height: 480 },
    fitsContent: true,
    Page: fetchedPage(async () => (await import('./unsent_changes.tsx')).UnsentChangesPage),
  }),
];
