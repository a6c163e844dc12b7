/*
 * Registers the term form under its key, with a title that depends on whether a term was given,
 * and imports the form itself only on demand.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { termEditorPageKey } from './open_term_editor.ts';

export const pages = [
  registerPage(termEditorPageKey, {
    title: ({ term }) => (term ? '编辑学期' : '新建学期'),
    ...{ width: 820, height: 860 },
    Page: fetchedPage(async () => (await import('./term_editor.tsx')).TermEditorPage),
    hasOwnHeader: true,
  }),
];
